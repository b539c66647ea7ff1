/*
 * Hands out the table of the centre's screens, which holds ActivityMainUILogic.
 */
#include "activities/centre/ActivityMainUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<ActivityMainUILogic>()};
}  // namespace

std::span<const ScreenRow> CentreScreens() { return kScreens; }
