#pragma once

#include "localserver/battle/Battle.h"

namespace localserver {

// What a battle counts of each kind of weapon.
struct WeaponStats {
  BATTLEPROP::EBattleStat shots, hits, dealt, taken, kills;
};
const WeaponStats* StatsOf(const HitBy& weapon);  // null: falls, rams and whatever else is no weapon

}  // namespace localserver
