#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "ui/ScreenType.h"

namespace {
constexpr ScreenRow kScreens[] = {Add<VehicleUpgradeUILogic>()};
}  // namespace

std::span<const ScreenRow> GarageScreens() { return kScreens; }
