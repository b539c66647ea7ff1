#pragma once

#include "localserver/battle/Battle.h"

namespace localserver {

// The hit points of an intact plate; 0 if it isn't one.
int PlateHp(const PROTO_ARENA_LOGIC::TWEAPON_INFO& plate, int vehicleHp);

void RepairPlate(Seat& of, PROTO_ARENA_LOGIC::TWEAPON_INFO& plate, int hp);

}  // namespace localserver
