#include "state/crew/commanders/CommanderDataManager.h"
#include "state/garage/vehicles/VehicleFittings.h"

// The player's leading commanders apply to all vehicles.
void CommanderFitting(const AVehicle&, VehicleSetup& setup) {
  for (const auto& serving : {CommanderDataManager::Ins().Chief(), CommanderDataManager::Ins().Second()})
    if (serving && serving->isHave) setup.All<PROTO_COMMANDER::TCommander>().push_back(serving->ServerCommander);
}
