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

// What the pay depends on. Racers can't fight, so their place counts: a race takes two thirds of the time of a usual
// battle, and on average brings as much for each minute.
static int PointsOf(const BattleResult& result, const BattleResult::Of& of) {
  constexpr int kWinner = 150;
  const int racers = int(result.seats.size());
  return of.raceRank ? kWinner * std::max(1, racers + 1 - int(of.raceRank)) / std::max(1, racers) : ScoreOf(of);
}

PROTO_ARENA_LOGIC::TCurrencyReward ExperienceOf(const BattleResult& result, const BattleResult::Of& of) {
  constexpr float kThere = 30, kMost = 400, kEnough = 350;  // for taking part; for a score of `kEnough`
  constexpr std::uint32_t kBestPercent[] = {0, 30, 20, 10}, kVictoryPercent = 50;  // by place among the three best
  // Each point gives a little less than the one before.
  const float missing = 1 - std::min(float(PointsOf(result, of)), kEnough) / kEnough;
  const auto base = std::uint32_t((kThere + (kMost - kThere) * (1 - missing * missing)) * of.share);
  PROTO_ARENA_LOGIC::TCurrencyReward earned{.base = base,
                                            .mvp = base * kBestPercent[of.report.mvp] / 100,
                                            .stat = result.Won(of) ? base * kVictoryPercent / 100 : 0,
                                            .beilv = 1,
                                            .currencyType = PROTO_ITEMPACK::CurrencyType_Exp};
  if (earned.stat) earned.bonus.push_back({.name = kVictoryPart, .amount = earned.stat});
  return earned;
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
