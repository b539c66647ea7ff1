#pragma once

#include "localserver/battle/BattlePlan.h"

namespace localserver {

// What somebody has done for his side, as one number.
int ScoreOf(const BattleResult::Of& of);

// Writes 1 to 3 into the reports of the three best of the battle.
void PlaceBest(BattleResult& result);

// What of a currency he gets, as the result screens add it up.
std::int64_t Total(const PROTO_ARENA_LOGIC::TCurrencyReward& reward);
// All that he gets, for results that show nothing but items: silver and experience first.
std::vector<PROTO_ARENA_LOGIC::TItemReward> AllRewards(const PROTO_ARENA_LOGIC::TRoleReport& report);

}  // namespace localserver
