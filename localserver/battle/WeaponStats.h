#pragma once

#include "localserver/battle/Battle.h"

namespace localserver {

// What a battle counts of each kind of weapon.
struct WeaponStats {
  BATTLEPROP::EBattleStat shots, hits, dealt, taken, kills;
};
const WeaponStats* StatsOf(const HitBy& weapon);  // null: falls, rams and whatever else is no weapon

// What hits a vehicle there takes its points: more or less, by its armour and by luck, from the plate first. Returns
// what the hull lost.
int HurtByHit(Seat& target, Seat& attacker, int power, const PROTO_ARENA_LOGIC::TCM_BULLET_HIT_INFO& hit,
              const HitBy& with = {});

}  // namespace localserver
