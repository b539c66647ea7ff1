/*
 * Copies the equipped command room pieces into a vehicle's setup, chosen by the kind that KindOf
 * gives for it.
 */
#include "crew/command_room/CommandRoomManager.h"
#include "garage/vehicles/VehicleFittings.h"

// The pieces for its kind.
void CommandRoomFitting(const AVehicle&, VehicleSetup& setup) {
  for (const CommandRoomManager::Equip& piece :
       CommandRoomManager::Ins().GetCommandRoomEquipped(CommandRoomRules::KindOf(setup.vehicle)))
    setup.All<CommandRoomRules::Piece>().push_back(*piece);
}
