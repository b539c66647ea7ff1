/*
 * Lists the two advance part screens in a static table, so the returned span never dangles.
 */
#include "garage/advance/screens/AdPartEquipInfoUILogic.h"
#include "garage/advance/screens/VehicleAdPartAttributeViewUILogic.h"
#include "ui/ScreenType.h"

std::span<const ScreenRow> AdvancePartScreens() {
  static constexpr ScreenRow kScreens[] = {Add<AdPartEquipInfoUILogic>(), Add<VehicleAdPartAttributeViewUILogic>()};
  return kScreens;
}
