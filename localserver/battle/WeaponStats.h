#pragma once

#include "localserver/battle/Battle.h"
#include "tables/enums.h"

namespace localserver {

// The counters of the battle for one kind of weapon.
struct WeaponStats {
  BATTLEPROP::EBattleStat shots, hits, dealt, taken, kills;
};
const WeaponStats* StatsOf(const HitBy& weapon);  // null: not a weapon, such as a fall or a collision

::EVehicleType VehicleTypeOf(const Seat& seat);

// What is hit by an explosion at that place: the side that faces it.
PROTO_ARENA_LOGIC::TCM_BULLET_HIT_INFO HitFrom(const Place& explosion, const Seat& target, const Place& stood);

// Subtracts the damage of a hit: `power`, changed by the armour at that point and by chance. The plate there absorbs
// damage first. Returns the points that the hull lost.
int HurtByHit(Seat& target, Seat& attacker, int power, const PROTO_ARENA_LOGIC::TCM_BULLET_HIT_INFO& hit,
              const HitBy& with = {});

}  // namespace localserver
