/*
 * Lists the three carnival screens in a constant table and returns it as a span.
 */
#include "activities/carnival/EventTasksScreen.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kCarnivalScreens[] = {Add<CarnivalUILogic>(), Add<HalfMonthUILogic>(), Add<VeteransUILogic>()};
}  // namespace

std::span<const ScreenRow> CarnivalScreens() { return kCarnivalScreens; }
