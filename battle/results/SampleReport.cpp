/*
 * Builds an invented arena report from the settings of `SampleReport`. `Make` adds the players
 * from first to last place and derives their names, camps, awards and statistics from the index,
 * then overwrites one entry with the user's own data and rewards. Nothing is random, so the same
 * settings and user give the same report.
 */
#include "battle/results/SampleReport.h"

#include "core/state/GlobalDatas.h"
#include "protocol/BATTLEPROP.h"
#include "rules/battle/BattleRewards.h"

#include <algorithm>
#include <iterator>
#include <utility>

using namespace BATTLEPROP;
using namespace PROTO_ARENA_LOGIC;

namespace {

constexpr const char* kNames[] = {"Hartmann", "Lindqvist", "Ferrand",    "Okafor", "Moreau", "Petrov",   "Sato",
                                  "O'Neill",  "Brandt",    "Castellano", "Novak",  "Reyes",  "Thornton", "Ivanova",
                                  "Dubois",   "Khan",      "Larsen",     "Weber",  "Silva",  "Chen"};
constexpr std::uint32_t kVehicles[] = {110024, 110025, 110026, 110027, 110030, 110034, 110037};
constexpr std::pair<std::uint32_t, std::uint32_t> kItems[] = {{1001, 12}, {1003, 2}, {3101, 1},
                                                              {1000, 60}, {1002, 4}, {1005, 1}};
constexpr std::uint32_t kCash = 2, kExperience = 8;  // PROTO_ITEMPACK::CurrencyType

// Splits a total into parts that add up to it exactly, as `base` takes what the integer divisions
// leave over. A won 1000 gives 100 for `mvp`, 400 for `stat` and 500 for `base`; lost, it gives
// 100, 0 and 900. The two bonuses of 200 itemise `stat` and add nothing to the total.
TCurrencyReward Reward(std::uint32_t all, bool won, std::uint32_t type) {
  const std::uint32_t best = all / 10, victory = won ? all / 5 : 0;
  TCurrencyReward reward{
      .base = all - best - 2 * victory, .mvp = best, .stat = 2 * victory, .beilv = 1, .currencyType = type};
  if (victory)
    for (const char* name : {kVictoryPart, "ID_BattleFirstVictory"})
      reward.bonus.push_back({.name = name, .amount = victory});
  return reward;
}

}  // namespace

TSM_BATTLE_REPORT SampleReport::Make() const {
  const std::uint32_t ownCamp = 1;
  TSM_BATTLE_REPORT report{.battleID = "sample", .winnerCamp = won ? ownCamp : 0, .matchMode = std::uint32_t(mode)};
  // Places count from 1, and one beyond the list means the last: place 9 among 5 players gives
  // index 4. A place of 0 matches no index, so no entry would become the user's.
  const int own = std::min(place, players) - 1;
  for (int i = 0; i < players; ++i) {
    // Falls from the number of players to 1, so values multiplied by it shrink with the place: of
    // ten players, the first scores 120 and the last 12.
    const auto back = std::uint32_t(players - i);
    TRoleReport& player = report.reports.emplace_back();
    player.roleName = kNames[std::size_t(i) % std::size(kNames)];
    // Names repeat after the end of their list, but the index keeps the ids distinct.
    player.roleID = "sample " + std::to_string(i);
    player.level = 1 + back % 5;
    player.camp = std::uint32_t(i) % 2 == 0 ? ownCamp : 0;
    player.mvp = i < 3 ? std::uint32_t(i + 1) : 0;
    player.stdVehicleID = kVehicles[std::size_t(i) % std::size(kVehicles)];
    player.vehicleRank = 1 + std::uint32_t(i) % 5;
    player.army_name = i % 3 == 0 ? "Iron Wolves" : "";
    player.countryId = 15;
    // Both indices are odd, which puts the two team mates in the same camp.
    player.teamMatch = i == 3 || i == 7 ? 1 : 0;
    player.scuffle_score = back * 12;
    if (mode == EMatchMode::EMatchModeLadder) {
      // Scores drop by 20 for each place away from the user: with 1500 at index 2, the first three
      // have 1460, 1480 and 1500.
      player.rankScore = ladderScore - 20 * std::abs(i - own);
      player.incRankScore = player.camp == report.winnerCamp ? 21 : -17;
    }
    const std::pair<EBattleStat, std::uint32_t> stats[] = {{EBattleStatAtkKill, back / 3},
                                                           {EBattleStatAtkOut, back * 1370 + 412},
                                                           {EBattleStatAssistAtk, back % 5},
                                                           {EBattleStatDie, 1 + std::uint32_t(i) % 4},
                                                           {EBattleStatTotalDamage, back * 950},
                                                           {EBattleStatArtilleryAtk, 41},
                                                           {EBattleStatArtilleryHit, 27},
                                                           {EBattleStatHPAtkOut, back * 1370},
                                                           {EBattleStatHPHurt, back * 900},
                                                           {EBattleStatFireHurt, back * 50},
                                                           {EBattleStatKillRazi, back / 3},
                                                           {EBattleStatLighter, 5},
                                                           {EBattleStatChuanjia, 9},
                                                           {EBattleStatBaoji, 2}};
    for (const auto& [stat, value] : stats) player.stats.push_back({.statID = std::uint32_t(stat), .value = value});
    // Even without a reward, the record names its currency; its amounts are all 0.
    player.exp.Make() = Reward(0, false, kExperience);
    player.gold.Make() = Reward(0, false, kCash);
    // What follows is for the user's entry alone and must come after the general values, because
    // it replaces several of them.
    if (i != own) continue;
    player.roleName = GlobalDatas::Datas().Name;
    player.roleID = GlobalDatas::Datas().Uid;
    player.level = GlobalDatas::Datas().Militaryrank();
    player.exp.Make() = Reward(experience, won, kExperience);
    // Gold is split like experience, from twenty times the total: 500 experience go with 10000
    // gold.
    player.gold.Make() = Reward(experience * 20, won, kCash);
    if (mode == EMatchMode::EMatchModeLadder) player.incRankMoney = 12;
    for (int k = 0; k < items; ++k) {
      // From the seventh item on, the list starts again, so an id can occur in more than one
      // reward.
      const auto& [item, count] = kItems[std::size_t(k) % std::size(kItems)];
      player.itemRewards.push_back({.itemId = item, .count = count});
    }
  }
  report.battleScore = {won ? 12u : 18u, 15};
  return report;
}
