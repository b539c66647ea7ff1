/*
 * Takes the player from a vehicle to its factory, unless their rank is too low.
 */
#include "garage/factory/OpenFactory.h"

#include "base/Format.h"
#include "resources/looks/Players.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/UICommon.h"

void OpenFactoryOf(const StdVehicle& vehicle) {
  if (VehicleFactoryManager::IsTooEarly(vehicle))
    return UIHelper::ShowToast({.mDesc = UICommonUtil::UnlocksAtRank(L(vehicle.name), vehicle.unlock_level)});
  // The factory is selected before the screen opens, since the screen draws the manager's current
  // one.
  VehicleFactoryManager::Ins().SelectFactory(VehicleFactoryManager::FactoryOf(vehicle.id));
  UICommon::ShowQuickUI({QUI_VehicleFactory});
}
