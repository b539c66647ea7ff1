/*
 * Adds the menu button for the sources of silver and materials. Its red dot comes from
 * FreeSupplies, which asks the managers of three supplies anew on each call.
 */
#include "lobby/main/MainEntrances.h"
#include "state/activities/supply/RaiseDataManager.h"
#include "state/economy/draws/targets/TurntableDatas.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"

class SilverUILogic;

static int FreeSupplies() {
  const auto opens = [](FunctionType function) {
    return FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(function));
  };
  // Adds a count and two yes-or-no values: 2 waiting in the factory, a waiting raise and no shot
  // make 3. Locked supplies add 0, whatever their managers say.
  return (opens(FunctionType::VehicheFactory) ? VehicleFactoryManager::Ins().CountWaiting() : 0) +
         (opens(FunctionType::Raisefunding) && RaiseDataManager::Ins().Waits()) +
         (opens(FunctionType::Turntable) && TurntableDatas::Ins().CanShoot());
}

void SupplyEntrance(MainEntrances& main) {
  main.Add({.name = "ActiveMaterialButton",
            .place = MainPlace::Menu,
            .order = 110,
            .text = "ID_ZhanBei",
            .function = FunctionType::ActiveMaterial,
            .locks = {FunctionType::Turntable, FunctionType::Raisefunding, FunctionType::VehicheFactory},
            .open = Opens<SilverUILogic>(),
            .red = &FreeSupplies,
            .reminds = true});
}
