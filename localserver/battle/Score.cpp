#include "localserver/battle/Score.h"

#include "localserver/lobby/Player.h"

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

void PlaceBest(BattleResult& result) {
  std::vector<BattleResult::Of*> best;
  for (BattleResult::Of& of : result.seats)
    if (ScoreOf(of) > 0 || of.report.scuffle_score > 0) best.push_back(&of);
  std::ranges::stable_sort(best, std::ranges::greater(),
                           [](const BattleResult::Of* of) { return std::pair(of->report.scuffle_score, ScoreOf(*of)); });
  for (std::size_t i = 0; i < best.size() && i < 3; ++i) best[i]->report.mvp = std::uint32_t(i + 1);
}

std::int64_t Total(const PROTO_ARENA_LOGIC::TCurrencyReward& reward) {
  return std::int64_t(reward.base) * std::max(1, int(reward.beilv)) + reward.mvp + reward.vip + reward.stat;
}

std::vector<PROTO_ARENA_LOGIC::TItemReward> AllRewards(const PROTO_ARENA_LOGIC::TRoleReport& report) {
  std::vector<PROTO_ARENA_LOGIC::TItemReward> all;
  for (const auto& money : {report.gold, report.exp})
    if (const std::int64_t total = money ? Total(*money) : 0)
      all.push_back({.itemId = MoneyItem(money->currencyType), .count = std::uint32_t(total)});
  all.insert(all.end(), report.itemRewards.begin(), report.itemRewards.end());
  return all;
}

}  // namespace localserver
