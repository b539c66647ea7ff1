#include "localserver/battle/Score.h"

#include "localserver/battle/Battle.h"
#include "localserver/lobby/Player.h"
#include "rules/battle/BattleRewards.h"

#include <algorithm>

namespace localserver {

using namespace BATTLEPROP;

std::uint32_t BattleResult::Of::Stat(EBattleStat stat) const {
  const auto found = stats.find(stat);
  return found == stats.end() ? 0 : found->second;
}

int ScoreOf(const BattleResult::Of& of) {
  return int(of.Stat(EBattleStatAtkOut) / 200 + 20 * of.Stat(EBattleStatAtkKill) +
             10 * (of.Stat(EBattleStatAssistAtk) + of.Stat(EBattleStatOccupyFlag)));
}

void EndByScore(Battle& battle) {
  std::uint32_t kills[2] = {};
  for (const Seat& seat : battle.Seats())
    if (const auto own = seat.stats.find(EBattleStatAtkKill); own != seat.stats.end())
      kills[seat.camp % 2] += own->second;
  const auto winner = [](std::uint32_t of0, std::uint32_t of1) {
    return of0 == of1 ? BattleResult::kNobody : std::uint32_t(of0 < of1);
  };
  const std::uint32_t scores = winner(battle.ScoreOf(0), battle.ScoreOf(1));
  if (scores != BattleResult::kNobody) return battle.End(scores, EBattleWinReasonLadderScore);
  battle.End(winner(kills[0], kills[1]), EBattleWinReasonDefaultKillCount);
}

bool HasFought(const BattleResult::Of& of) {
  constexpr int kOrders = 3;
  return of.orders >= kOrders || of.Stat(EBattleStatAtkCount) > 0 || of.Stat(EBattleStatAtkOut) > 0;  // by ramming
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
  std::vector<BattleResult::Of*> best;
  for (BattleResult::Of& of : result.seats)
    if (!HasNoDriver(of) && (ScoreOf(of) > 0 || of.report.scuffle_score > 0)) best.push_back(&of);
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
