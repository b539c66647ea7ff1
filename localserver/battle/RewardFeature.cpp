// What a battle brings its players. It is written into their reports and given in the same transaction, so that nobody has
// to come back for it.
#include "base/Number.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Score.h"
#include "localserver/lobby/Calendar.h"
#include "localserver/lobby/DoubleCards.h"
#include "localserver/lobby/ServerData.h"

#include <algorithm>
#include <span>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_ITEMPACK;

namespace {

constexpr std::uint32_t kSilverForExp = 20;
constexpr std::uint32_t kBestPercent[] = {0, 30, 20, 10};  // by place among the three best

TCurrencyReward Earned(const BattleResult& result, const BattleResult::Of& of, std::uint32_t currency, bool twice) {
  const std::uint32_t times = currency == CurrencyType_Silver ? kSilverForExp : 1;
  const std::uint32_t base = std::uint32_t(std::clamp(100 + ScoreOf(of), 100, 300)) * times;
  TCurrencyReward earned{.base = base, .mvp = base * kBestPercent[of.report.mvp] / 100, .beilv = 1, .currencyType = currency};
  if (of.camp == result.winner) earned.stat = base / 2;
  if (!twice) return earned;
  // The ladder's screen shows sums without multiplying.
  if (result.matchMode == EMatchMode::EMatchModeLadder) earned.stat += base;
  else earned.beilv = 2;
  return earned;
}

// Rows have a weight each.
TItemReward Find(Lobby& lobby, std::span<const DataRow> finds) {
  std::int64_t all = 0;
  for (const DataRow& row : finds) all += row.Number("weight");
  std::int64_t left = all > 0 ? std::int64_t(lobby.Random() % std::uint64_t(all)) : 0;
  for (const DataRow& row : finds)
    if ((left -= row.Number("weight")) < 0)
      return {.itemId = std::uint32_t(row.Number("item")), .count = std::uint32_t(row.Number("count"))};
  return {};
}

int LadderScoreOf(const BattleResult& result, bool hisSide, std::uint32_t camp) {
  int sum = 0, players = 0;
  for (const BattleResult::Of& of : result.seats)
    if (!of.role.empty() && (of.camp == camp) == hisSide) sum += of.report.rankScore, ++players;
  return players ? sum / players : 0;
}

// By how much the ladder's score changes: less for whoever was expected to win, and for who loses to better ones.
int LadderChange(const BattleResult& result, const BattleResult::Of& of) {
  if (result.winner == BattleResult::kNobody) return 0;
  const bool won = of.camp == result.winner;
  const int lead = LadderScoreOf(result, true, of.camp) - LadderScoreOf(result, false, of.camp);
  const int change = std::clamp(20 - (won ? lead : -lead) / 50, 5, 35);
  return won ? change : -std::min(change, of.report.rankScore);
}

void Reward(Player& player, const BattleResult& result, BattleResult::Of& of) {
  TRoleReport& report = of.report;
  if (result.matchMode == EMatchMode::EMatchModeLadder) {
    report.incRankScore = LadderChange(result, of);
    player.Tally("ladder", Period::Ever) = report.rankScore + report.incRankScore;
  }
  report.robot = of.orders == 0 && of.Stat(BATTLEPROP::EBattleStatAtkCount) == 0;
  if (report.noFule || report.robot) return;
  const bool won = of.camp == result.winner;
  bool twice = false;
  if (won) {
    Counter victories = player.Tally("victories", Period::Day);
    twice = victories == 0;
    ++victories;
  }
  TCurrencyReward exp = Earned(result, of, CurrencyType_Exp, twice), gold = Earned(result, of, CurrencyType_Silver, twice);
  if (DoubleCards::Use(player, PROTO_DOUBLE_REWARD::emDoubleTyppe_Exp)) exp.stat += exp.base;
  if (DoubleCards::Use(player, PROTO_DOUBLE_REWARD::emDoubleTyppe_Money)) gold.stat += gold.base;
  report.exp.Make() = exp;
  report.gold.Make() = gold;
  const auto finds = ServerRows(player.lobby, "battle_rewards.tsv");
  const bool finding = player.lobby.Part<Calendar>().CountRun(player, std::uint32_t(result.matchMode));
  const int count = !finding ? 0 : (won ? 2 : 1) + DoubleCards::Use(player, PROTO_DOUBLE_REWARD::emDoubleTyppe_Drop);
  Items all{{MoneyItem(CurrencyType_Silver), Total(*report.gold)}, {MoneyItem(CurrencyType_Exp), Total(*report.exp)}};
  for (int i = 0; i < count; ++i) {
    const TItemReward found = Find(player.lobby, finds);
    if (!found.itemId) continue;
    report.itemRewards.push_back(found);
    all.push_back({found.itemId, found.count});
  }
  player.Give(all, {.show = emItemShowType_None});  // the result screen tells him
}

}  // namespace

void RewardFeature(Lobby& lobby) {
  lobby.Tables("battle_rewards", {"CREATE TABLE rewarded (role INTEGER PRIMARY KEY, battle TEXT)"});
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    for (BattleResult::Of& of : result.seats) {
      const auto role = ReadNumber<RoleId>(of.role);
      // Once a battle, whatever happens.
      if (!role || !lobby.db.Run("INSERT INTO rewarded VALUES (?, ?) ON CONFLICT DO UPDATE SET battle = excluded.battle "
                                 "WHERE battle <> excluded.battle", *role, result.battle))
        continue;
      Player player = lobby.Of(*role);
      Reward(player, result, of);
    }
  });
}
