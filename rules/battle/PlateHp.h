#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"
#include "rules/battle/BattleProps.h"

#include <algorithm>

// The hit points of an intact armour plate on a vehicle with these; 0 if it isn't a plate.
inline int PlateHp(const PROTO_ARENA_LOGIC::TWEAPON_INFO& plate, int vehicleHp) {
  const auto strength =
      std::ranges::find(plate.props, std::uint32_t(WeaponProp::PlateStrength), &PROTO_ARENA_LOGIC::TProp::prop_id);
  return strength == plate.props.end() ? 0 : int(std::int64_t(vehicleHp) * strength->prop_value / 1000);
}
