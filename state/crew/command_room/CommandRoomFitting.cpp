#include "state/crew/command_room/CommandRoomManager.h"
#include "state/garage/vehicles/VehicleFittings.h"

// The pieces that are equipped for the vehicle's class.
void CommandRoomFitting(const AVehicle&, VehicleSetup& setup) {
  for (const CommandRoomManager::Equip& piece :
       CommandRoomManager::Ins().GetCommandRoomEquipped(CommandRoomRules::KindOf(setup.vehicle)))
    setup.All<CommandRoomRules::Piece>().push_back(*piece);
}
