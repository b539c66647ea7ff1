#pragma once

#include <cstdint>
#include <vector>

struct StdScience;

// An ability that a vehicle can have: the rank that opens it, and its prices (SkillLevelUpCost).
struct ProtoVehicleSkill {
  std::int32_t SkillID = 0, UnlockRank = 0, SkillLevUpformula = 0;  // the first of StdScience
};

namespace VehicleAbilities {

// StdScience::actionid1, see localserver/battle/SkillRules.cpp
enum Action { GivesBuff = 1, LaysTrap, Strikes, Loads };

std::vector<ProtoVehicleSkill> Of(std::int64_t vehicle);  // from StdVehicleSkill

// What grows with an ability's level: it is ready again sooner, or it has more power.
int Wait(const StdScience& ability, int level);   // milliseconds
int Power(const StdScience& ability, int level);  // of strikes points of damage, of special shells per cent more

}  // namespace VehicleAbilities
