/*
 * Offers the vehicle events' single screen as a span over static data.
 */
#include "activities/vehicle/ActivityVehicleUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kVehicleScreens[] = {Add<ActivityVehicleUILogic>()};
}  // namespace

std::span<const ScreenRow> ActivityVehicleScreens() { return kVehicleScreens; }
