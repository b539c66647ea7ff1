// The rewards of a battle. They are written into the players' reports and given in the same transaction, so that
// players get them even if they don't return.
#include "base/Guard.h"
#include "localserver/activities/DoubleCards.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/battle/Earnings.h"
#include "localserver/battle/Fights.h"
#include "localserver/battle/Score.h"
#include "localserver/battle/modes/Missions.h"
#include "localserver/lobby/ServerData.h"
#include "localserver/match/Calendar.h"
#include "localserver/match/Ladder.h"
#include "rules/battle/BattleRewards.h"
#include "tables/rows_item.h"
#include "tables/rows_match.h"
#include "tables/store.h"

#include <algorithm>
#include <map>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_ITEMPACK;

namespace {

// ---- money

TCurrencyReward SilverFor(TCurrencyReward earned) {
  constexpr std::uint32_t kForExp = 20;
  for (std::uint32_t* part : {&earned.base, &earned.mvp, &earned.stat}) *part *= kForExp;
  earned.currencyType = CurrencyType_Silver;
  return earned;
}

// Base battles give points for blueprints instead of silver.
void PayInBlueprintPoints(Earned& earned, TRoleReport& report) {
  constexpr std::int64_t kSilverEach = 300;
  report.meterial.Make() = {
      .base = std::uint32_t(TotalOf(earned.silver) / kSilverEach), .beilv = 1, .currencyType = CurrencyType_BluePrint};
  earned.silver = {.currencyType = CurrencyType_Silver};
}

// The first victory of a day counts twice.
void FirstVictory(Earned& earned) {
  if (!earned.result.Won(earned.of)) return;
  Counter victories = earned.player.Tally("victories", Period::Day);
  if (victories == 0)
    for (TCurrencyReward* money : {&earned.exp, &earned.silver}) earned.Add(*money, "ID_BattleFirstVictory", 100);
  ++victories;
}

void UseDoubleCards(Earned& earned) {
  using namespace PROTO_DOUBLE_REWARD;
  const auto use = [&earned](emDoubleTyppe type) {  // cards for this mode are used first
    const auto mode = std::uint32_t(earned.result.matchMode);
    return DoubleCards::Use(earned.player, type, mode, DifficultyOf(earned.player.lobby, earned.result)) ||
           DoubleCards::Use(earned.player, type);
  };
  if (use(emDoubleTyppe_Exp)) earned.Add(earned.exp, "ID_BattleDoubleCard", 100);
  if (use(emDoubleTyppe_Money)) earned.Add(earned.silver, "ID_BattleDoubleCard", 100);
  if (earned.finds > 0) earned.finds += DoubleCards::Use(earned.player, emDoubleTyppe_Drop);
}

// ---- finds

struct Find {
  std::uint32_t item;  // 0: nothing
  std::uint32_t count;
  std::int64_t weight, rank;
};
using Draws = std::map<std::string, std::vector<Find>>;

// An invalid line is left out, so that it doesn't block the rewards.
Draws ReadDraws(const Lobby& lobby) {
  Draws draws;
  for (const DataRow& row : ServerRows(lobby, "battle_rewards.tsv")) {
    const Find find{std::uint32_t(row.Number("item")), std::uint32_t(row.Number("count")), row.Number("weight"),
                    row.Number("rank")};
    if (find.weight > 0 && (find.item == 0 || (GetMetaData<StdItem>(find.item) && find.count > 0)))
      draws[row.Text("draw")].push_back(find);
    else
      ReportException("battle_rewards.tsv",
                      "a line of " + row.Text("draw") + " about item " + row.Text("item") + " can't be used");
  }
  return draws;
}

void Draw(Lobby& lobby, const std::vector<Find>& alternatives, std::uint32_t rank, std::vector<TItemReward>& found) {
  std::int64_t all = 0;
  for (const Find& one : alternatives)
    if (one.rank <= std::int64_t(rank)) all += one.weight;
  std::int64_t left = all > 0 ? std::int64_t(lobby.Random() % std::uint64_t(all)) : 0;
  for (const Find& one : alternatives)
    if (one.rank <= std::int64_t(rank) && (left -= one.weight) < 0) {
      if (one.item) found.push_back({.itemId = one.item, .count = one.count});
      return;
    }
}

// ---- the whole reward

// Missions take as long as their players do, so the reward depends on the time.
TCurrencyReward ScaledByTime(TCurrencyReward earned, std::int64_t seconds) {
  constexpr std::int64_t kBattle = 240;  // s
  for (std::uint32_t* part : {&earned.base, &earned.mvp, &earned.stat})
    *part = std::uint32_t(*part * seconds / kBattle);
  return earned;
}

void Reward(Player& player, const BattleResult& result, BattleResult::Of& of, const Draws& draws, int ladderChange) {
  TRoleReport& report = of.report;
  const bool tower = result.matchMode == EMatchMode::EMatchModeClimbingTower;  // its floors have rewards of their own
  const bool mission = IsMission(result.matchMode) || tower;
  const bool promised =
      mission && GetMetaData<StdPveMode>(std::int64_t(result.matchMode));  // its screen shows the rewards
  if (promised && !tower) report.pveFirstS = false;
  if (result.matchMode == EMatchMode::EMatchModeLadder) {
    const Ladder& ladder = player.lobby.Part<Ladder>();
    const Ladder::Kind kind = Ladder::KindOf(std::uint32_t(report.teamMatch));
    report.incRankScore = ladderChange;
    report.rankScore = std::int32_t(ladder.ScoreOf(player, kind));  // a new season may have begun during the battle
    if (ladderChange || !report.robot)
      ladder.Change(player, kind, ladderChange);  // idle players can't claim the season's grades
  }
  if (report.noFule || report.robot || of.deserted) return;
  constexpr float kLongEnough = 0.5f;  // share of the battle that players must fight to find something
  const bool endless = promised && result.matchMode == EMatchMode::EMatchModeInfinite;
  const bool counts = !promised || ((endless || result.Won(of)) &&
                                    of.share >= kLongEnough);  // a lost mission doesn't use up one of the day's rewards
  const bool finds = counts && (!endless || ReachesFinds(result)) &&
                     player.lobby.Part<Calendar>().CountRun(player, std::uint32_t(result.matchMode)) &&
                     of.share >= kLongEnough;
  const TCurrencyReward exp =
      mission ? ScaledByTime(ExperienceOf(result, of), result.seconds) : ExperienceOf(result, of);
  Earned earned{player, result, of, exp, SilverFor(exp)};
  earned.finds = !finds || promised ? 0 : result.Won(of) ? 2 : 1;
  for (const auto& change : player.lobby.Part<Earnings>().changes) change(earned);
  if (result.matchMode == EMatchMode::EMatchModePVPDefend) PayInBlueprintPoints(earned, report);
  report.exp.Make() = earned.exp;
  report.gold.Make() = earned.silver;
  if (endless && counts)
    FindInWaves(player, result, finds, of);
  else if (promised && counts && !tower) {
    const auto doubles = [&] {
      return DoubleCards::Use(player, PROTO_DOUBLE_REWARD::emDoubleTyppe_Drop, std::uint32_t(result.matchMode),
                              DifficultyOf(player.lobby, result));
    };
    FindInMission(player, result, !finds ? 0 : doubles() ? 2 : 1, report);
  }
  if (finds && !promised)
    for (const auto& [draw, alternatives] : draws)
      for (int times = draw == "materials" ? earned.finds : 1; times > 0; --times)
        Draw(player.lobby, alternatives, player.Level(), report.itemRewards);
  for (const ItemCount& one : earned.found)
    report.itemRewards.push_back({.itemId = std::uint32_t(one.id), .count = std::uint32_t(one.count)});
  constexpr Source kResultShows{.show = emItemShowType_None};
  Items money{{MoneyItem(CurrencyType_Silver), TotalOf(earned.silver)},
              {MoneyItem(CurrencyType_Exp), TotalOf(earned.exp)}};
  if (report.meterial) money.push_back({MoneyItem(report.meterial->currencyType), TotalOf(*report.meterial)});
  if (result.matchMode == EMatchMode::EMatchModeLadder) {
    constexpr std::int64_t kWithoutVictory = 2;
    const Ladder::Kind kind = Ladder::KindOf(std::uint32_t(report.teamMatch));
    const std::int64_t honour = result.Won(of) ? player.lobby.Part<Ladder>().HonorOf(player, kind) : kWithoutVictory;
    report.incRankMoney = std::int32_t(honour);
    money.push_back({MoneyItem(CurrencyType_Honor), honour});
  }
  player.Give(money, kResultShows);
  Items found;
  for (const TItemReward& one : report.itemRewards) found.push_back({one.itemId, one.count});
  report.itemRewards = ListOf<TItemReward>(player.Give(found, kResultShows));
  Did(player, PROTO_TASKCOND::ETaskCondType_FightGetGold, TotalOf(earned.silver));
}

}  // namespace

void RewardFeature(Lobby& lobby) {
  lobby.Tables("battle_rewards", {"CREATE TABLE rewarded (role INTEGER PRIMARY KEY, battle TEXT)"});
  auto& changes = lobby.Part<Earnings>().changes;
  changes.push_back(FirstVictory);
  changes.push_back(UseDoubleCards);
  lobby.Part<Fights>().OnEnded([&lobby](BattleResult& result) {
    const Draws draws = ReadDraws(lobby);
    for (BattleResult::Of& of : result.seats)
      if (!of.role.empty()) of.report.robot = !HasFought(of);
    const std::vector<int> ladder = Ladder::ChangesOf(result);
    for (std::size_t seat = 0; seat < result.seats.size(); ++seat) {
      BattleResult::Of& of = result.seats[seat];
      const RoleId role = RoleOf(of.role);
      // Players are rewarded once for each battle.
      if (!role ||
          !lobby.db.Run("INSERT INTO rewarded VALUES (?, ?) ON CONFLICT DO UPDATE SET battle = excluded.battle "
                        "WHERE battle <> excluded.battle",
                        role, result.battle))
        continue;
      Player player = lobby.Of(role);
      Reward(player, result, of, draws, ladder[seat]);
    }
  });
}
