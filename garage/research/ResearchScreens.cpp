/*
 * Lists the screens of research, vehicle details and test drives in a static table and returns it
 * as a span.
 */
#include "garage/research/VehicleInfoUILogic.h"
#include "garage/research/VehicleRDUILogic.h"
#include "garage/test_drive/DriveVehicleInfoUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kTree[] = {Add<VehicleRDUILogic>(), Add<VehicleInfoUILogic>(), Add<DriveVehicleInfoUILogic>()};
}  // namespace

std::span<const ScreenRow> ResearchScreens() { return kTree; }
