/*
 * Hands out the table of the garage's vehicle and paint screens, one row for each screen class, as
 * a span over constant data that lives for the whole run.
 */
#include "garage/paint/screens/PaintMainNewUILogic.h"
#include "garage/paint/screens/PaintRemouldUILogic.h"
#include "garage/paint/screens/PaintUILogic.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "garage/vehicles/screens/WonVehicleUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<VehicleUpgradeUILogic>(), Add<WonVehicleUILogic>(), Add<PaintMainNewUILogic>(),
                                  Add<PaintUILogic>(), Add<PaintRemouldUILogic>()};
}  // namespace

std::span<const ScreenRow> GarageScreens() { return kScreens; }
