#pragma once

#include "rules/battle/BattleProps.h"
#include "rules/battle/FindProp.h"

// The hit points of an intact armour plate on a vehicle with these; 0 if it isn't a plate.
inline int PlateHp(const PROTO_ARENA_LOGIC::TWEAPON_INFO& plate, int vehicleHp) {
  return int(std::int64_t(vehicleHp) * FindProp(plate.props, WeaponProp::PlateStrength).value_or(0) / 1000);
}
