#pragma once

#include "localserver/battle/Battle.h"

namespace localserver {

// What a plate bears when it is whole; 0 for what is no plate.
int PlateHp(const PROTO_ARENA_LOGIC::TWEAPON_INFO& plate, int vehicleHp);
bool IsPlate(int equipType);

void MendPlate(Seat& of, PROTO_ARENA_LOGIC::TWEAPON_INFO& plate, int hp);

}  // namespace localserver
