#include "localserver/battle/Score.h"

#include "localserver/battle/Battle.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/lobby/Player.h"
#include "rules/battle/BattleRewards.h"

#include <algorithm>

namespace localserver {

using namespace BATTLEPROP;

int ScoreOf(const BattleResult::Of& of) {
  return int(of.Stat(EBattleStatAtkOut) / 200 + 20 * of.Stat(EBattleStatAtkKill) +
             10 * (of.Stat(EBattleStatAssistAtk) + of.Stat(EBattleStatOccupyFlag)));
}

std::uint32_t HigherOf(std::uint64_t first, std::uint64_t second) {
  return first == second ? BattleResult::kNobody : std::uint32_t(first < second);
}
std::uint32_t WinnerBy(Battle& battle, EBattleStat stat) {
  std::uint64_t sums[2] = {};
  for (const Seat& seat : battle.Seats()) sums[seat.camp % 2] += seat.Stat(stat);
  return HigherOf(sums[0], sums[1]);
}

void EndByScore(Battle& battle) {
  const std::uint32_t byScore = HigherOf(battle.ScoreOf(0), battle.ScoreOf(1));
  if (byScore != BattleResult::kNobody) return battle.End(byScore, EBattleWinReasonLadderScore);
  battle.End(WinnerBy(battle, EBattleStatAtkKill), EBattleWinReasonDefaultKillCount);
}

void EndWithoutPlayers(Battle& battle) {
  constexpr auto kAway = EBattleWinReason(8);                                 // a row of StdBattleNotice
  const bool ranked = battle.plan.matchMode == EMatchMode::EMatchModeLadder;  // there, nobody may leave before the end
  bool gaveUp[2] = {};
  for (const Seat& seat : battle.Seats())
    if (!seat.earns.empty() && !battle.plan.IsRace() && (ranked || !battle.IsOut(seat))) gaveUp[seat.camp % 2] = true;
  if (gaveUp[0] || gaveUp[1]) return battle.End(gaveUp[0] && gaveUp[1] ? BattleResult::kNobody : gaveUp[0], kAway);
  battle.endsAt = std::max(1, battle.Frame());
  for (int i = 0; i < Battle::kFramesPerSecond && battle.Running(); ++i) battle.Step(battle.NextStep());
  battle.End(BattleResult::kNobody, EBattleWinReasonDefaultAtkOut);
}

bool HasFought(const BattleResult::Of& of) {
  constexpr int kOrders = 3, kRaced = 50;  // metres: in a race, one key held down is enough to take part
  const bool raced = of.raceRank && of.Stat(EBattleStatDriveDistance) >= kRaced;
  return raced || of.orders >= kOrders || of.Stat(EBattleStatAtkCount) > 0 ||
         of.Stat(EBattleStatAtkOut) > 0;  // by ramming
}

PROTO_ARENA_LOGIC::TCurrencyReward ExperienceOf(const BattleResult& result, const BattleResult::Of& of) {
  constexpr std::uint32_t kMost = 600, kBestPercent[] = {0, 30, 20, 10};  // by place among the three best
  constexpr float kThere = 30, kEnough = 600;  // the reward for taking part; the score for the maximum
  // Each point gives a little less than the one before.
  const float missing = 1 - std::min(float(ScoreOf(of)), kEnough) / kEnough;
  const std::uint32_t forBest = kBestPercent[of.report.mvp], forVictory = result.Won(of) ? 50 : 0;
  // At the limit the reward for the battle is lower, so that a victory and a place among the best still count.
  const std::uint32_t base =
      std::min(std::uint32_t((kThere + (float(kMost) - kThere) * (1 - missing * missing)) * of.share),
               kMost * 100 / (100 + forBest + forVictory));
  const std::uint32_t best = base * forBest / 100, victory = base * forVictory / 100;
  return {.base = base, .mvp = best, .stat = victory, .beilv = 1, .currencyType = PROTO_ITEMPACK::CurrencyType_Exp};
}

// Buildings and trucks have no driver, and so no name.
static bool HasNoDriver(const BattleResult::Of& of) { return of.role.empty() && of.report.roleName.empty(); }

void PlaceBest(BattleResult& result) {
  // Their result doesn't list the enemies.
  const bool oneSide = IsMission(result.matchMode) || result.matchMode == EMatchMode::EMatchModeClimbingTower;
  std::vector<BattleResult::Of*> best;
  for (BattleResult::Of& of : result.seats)
    if (!HasNoDriver(of) && (!oneSide || of.camp == kPlayersCamp) && (ScoreOf(of) > 0 || of.report.scuffle_score > 0))
      best.push_back(&of);
  std::ranges::stable_sort(best, std::ranges::greater(), [](const BattleResult::Of* of) {
    return std::pair(of->report.scuffle_score, ScoreOf(*of));
  });
  for (std::size_t i = 0; i < best.size() && i < 3; ++i) best[i]->report.mvp = std::uint32_t(i + 1);
}

std::vector<PROTO_ARENA_LOGIC::TItemReward> AllRewards(const PROTO_ARENA_LOGIC::TRoleReport& report) {
  std::vector<PROTO_ARENA_LOGIC::TItemReward> all;
  for (const auto& money : {report.gold, report.exp})
    if (const std::int64_t total = money ? TotalOf(*money) : 0)
      all.push_back({.itemId = MoneyItem(money->currencyType), .count = std::uint32_t(total)});
  all.insert(all.end(), report.itemRewards.begin(), report.itemRewards.end());
  return all;
}

}  // namespace localserver
