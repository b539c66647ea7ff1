/*
 * Registers four weapon panels on the vehicle page, each class under the name of its panel. All
 * but the first also pass "LeftPanels", so a new panel for that group needs the second argument
 * too.
 */
#include "garage/equipment/recommended/VehicleEquipRecommBuyUILogic.h"
#include "garage/equipment/recommended/VehicleEquipRecommendUILogic.h"
#include "garage/equipment/screens/VehicleEquipInfoUILogic.h"
#include "garage/equipment/screens/VehicleEquipReplaceListUILogic.h"
#include "widgets/growth/VehiclePanels.h"

// The garage's panels for a vehicle's weapons.
void EquipVehiclePanels(VehiclePanels& page) {
  page.Panel<VehicleEquipInfoUILogic>("EquipUpgrade");
  page.Panel<VehicleEquipReplaceListUILogic>("WeaponList", "LeftPanels");
  page.Panel<VehicleEquipRecommendUILogic>("EquipRecommend", "LeftPanels");
  page.Panel<VehicleEquipRecommBuyUILogic>("EquipRecommendWeapon", "LeftPanels");
}
