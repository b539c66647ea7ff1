/*
 * Lists the screens for the supplies and for fundraising.
 */
#include "activities/supply/RaiseNewUILogic.h"
#include "activities/supply/SilverUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kSupply[] = {Add<SilverUILogic>(), Add<RaiseNewUILogic>()};
}  // namespace

std::span<const ScreenRow> SupplyScreens() { return kSupply; }
