/*
 * Hands out the career's two screens as a span over a constant table.
 */
#include "activities/career/CareerLogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kCareerScreens[] = {Add<CareerLogic>(), Add<CareerVehicleSubUI>()};
}  // namespace

std::span<const ScreenRow> CareerScreens() { return kCareerScreens; }
