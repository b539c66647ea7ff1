#pragma once

#include "localserver/battle/BattlePlan.h"

namespace localserver {

class Battle;

// When its time is over: the higher score wins, then who has destroyed more.
void EndByScore(Battle& battle);

// What somebody has done for their side, as one number.
int ScoreOf(const BattleResult::Of& of);

bool HasFought(const BattleResult::Of& of);  // who only stood about gets nothing

// What experience a battle brings somebody for what they did, before all bonuses: up to 600, and 310 on the average,
// with which prices reckon. bench_opponents prints what it comes to.
PROTO_ARENA_LOGIC::TCurrencyReward ExperienceOf(const BattleResult& result, const BattleResult::Of& of);

// Writes 1 to 3 into the reports of the three best of the battle.
void PlaceBest(BattleResult& result);

// All that they get, for results that show nothing but items: silver and experience first.
std::vector<PROTO_ARENA_LOGIC::TItemReward> AllRewards(const PROTO_ARENA_LOGIC::TRoleReport& report);

}  // namespace localserver
