#pragma once

#include "localserver/battle/BattlePlan.h"

namespace localserver {

class Battle;

// When the time is over: the higher score wins, then the higher number of kills.
void EndByScore(Battle& battle);

// What somebody has done for their side, as one number.
int ScoreOf(const BattleResult::Of& of);

bool HasFought(const BattleResult::Of& of);  // players who did nothing get no reward

// The experience for a battle before all bonuses: up to 600, and 310 on average, on which prices are based.
// bench_opponents prints the actual average.
PROTO_ARENA_LOGIC::TCurrencyReward ExperienceOf(const BattleResult& result, const BattleResult::Of& of);

// Writes 1 to 3 into the reports of the three best of the battle.
void PlaceBest(BattleResult& result);

// All that they get, for results that show nothing but items: silver and experience first.
std::vector<PROTO_ARENA_LOGIC::TItemReward> AllRewards(const PROTO_ARENA_LOGIC::TRoleReport& report);

}  // namespace localserver
