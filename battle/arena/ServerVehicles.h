#pragma once

#include "base/Tracked.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

class VehicleBase;

// Vehicles as the battle's server describes them.
namespace ServerVehicles {

// Creates the vehicle; once its models are loaded it is placed as in the record.
void CreateRemotePlayer(const PROTO_ARENA_LOGIC::TVehicleInfo& player, bool local);
// False if another vehicle, or another player, has taken this one's place.
bool Describes(const PROTO_ARENA_LOGIC::TVehicleInfo& player, const VehicleBase& vehicle);
// Updates an existing vehicle from the record, after the player has returned to the battle.
void SetPlayerInfo(VehicleBase& vehicle, const PROTO_ARENA_LOGIC::TVehicleInfo& player);

}  // namespace ServerVehicles
