#include "garage/factory/VehicleFactoryManager.h"
#include "lobby/main/MainEntrances.h"
#include "lobby/unlock/FunctionUnlockManager.h"

class SilverUILogic;

static int FreeSearches() {
  const bool open = FunctionUnlockManager::QueryFunctionUnlockState(std::int32_t(FunctionType::VehicheFactory));
  return open ? VehicleFactoryManager::Ins().GetFreeCount() : 0;
}

void SupplyEntrance(MainEntrances& main) {
  main.Add({.name = "ActiveMaterialButton",
            .place = MainPlace::Menu,
            .order = 110,
            .text = "ID_ZhanBei",
            .function = FunctionType::ActiveMaterial,
            .locks = {FunctionType::Turntable, FunctionType::Raisefunding, FunctionType::VehicheFactory},
            .open = Opens<SilverUILogic>(),
            .red = &FreeSearches,
            .reminds = true});
}
