#pragma once

#include "localserver/battle/Battle.h"

namespace localserver {

constexpr int PlateHp(int vehicleHp) { return vehicleHp / 5; }
bool IsPlate(int equipType);

void MendPlate(Seat& of, PROTO_ARENA_LOGIC::TWEAPON_INFO& plate, int hp);

}  // namespace localserver
