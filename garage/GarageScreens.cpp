#include "garage/paint/screens/PaintMainNewUILogic.h"
#include "garage/paint/screens/PaintUILogic.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<VehicleUpgradeUILogic>(), Add<PaintMainNewUILogic>(), Add<PaintUILogic>()};
}  // namespace

std::span<const ScreenRow> GarageScreens() { return kScreens; }
