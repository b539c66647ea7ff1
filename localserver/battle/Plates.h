#pragma once

#include "localserver/battle/Battle.h"

namespace localserver {

constexpr int PlateHp(int vehicleHp) { return vehicleHp / 5; }
bool IsPlate(int equipType);

// The plate on the side that was hit takes what it can. Returns that.
int HurtPlate(Seat& whom, Seat& by, PROTO_ARENA_LOGIC::EHitArmor side, int points, PROTO_ARENA_LOGIC::EDamageType type,
              const HitBy& with);

void MendPlate(Seat& of, PROTO_ARENA_LOGIC::TWEAPON_INFO& plate, int hp);

}  // namespace localserver
