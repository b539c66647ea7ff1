#pragma once

#include "localserver/battle/BattlePlan.h"

namespace localserver {

class Battle;

// The side with the higher number, or BattleResult::kNobody.
std::uint32_t HigherOf(std::uint64_t first, std::uint64_t second);
std::uint32_t WinnerBy(Battle& battle, BATTLEPROP::EBattleStat stat);  // by the sums of its vehicles
// For the end of the time: the higher score wins, then the higher number of kills.
void EndByScore(Battle& battle);
// For a battle that all players have left. Whoever could have gone on has lost it; otherwise, and in races, the mode
// decides, as if the time were over.
void EndWithoutPlayers(Battle& battle);

// A player's contribution to the battle as one number.
int ScoreOf(const BattleResult::Of& of);

bool HasFought(const BattleResult::Of& of);  // players who did nothing get no reward

// The experience for a battle before all bonuses: up to 400, half as much again for a victory, and up to 30 % for the
// best players. Prices are based on the average, 310, which bench_opponents measures.
PROTO_ARENA_LOGIC::TCurrencyReward ExperienceOf(const BattleResult& result, const BattleResult::Of& of);

// Writes places 1 to 3 into the reports of the three best players; in missions only of the players' side.
void PlaceBest(BattleResult& result);

// All rewards of a report as items, for results that only show items: silver and experience first.
std::vector<PROTO_ARENA_LOGIC::TItemReward> AllRewards(const PROTO_ARENA_LOGIC::TRoleReport& report);

}  // namespace localserver
