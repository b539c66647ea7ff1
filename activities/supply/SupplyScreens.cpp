#include "activities/supply/SilverUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kSupply[] = {Add<SilverUILogic>()};
}  // namespace

std::span<const ScreenRow> SupplyScreens() { return kSupply; }
