// The rewards of a battle. They are written into the players' reports and given in the same transaction, so that
// players get them even if they don't return.
#include "base/ChooseByWeight.h"
#include "base/Guard.h"
#include "base/RateLimit.h"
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

#include <map>
#include <memory>

using namespace localserver;
using namespace PROTO_ARENA_LOGIC;
using namespace PROTO_ITEMPACK;

namespace {

// ---- money

TCurrencyReward Scaled(TCurrencyReward earned, std::int64_t times, std::int64_t of = 1) {
  const auto scale = [&](std::uint32_t& part) { part = std::uint32_t(part * times / of); };
  for (std::uint32_t* part : {&earned.base, &earned.mvp, &earned.stat}) scale(*part);
  for (TBonus& part : earned.bonus) scale(part.amount);
  return earned;
}

TCurrencyReward SilverFor(const TCurrencyReward& experience) {
  constexpr std::int64_t kForExp = 20;
  TCurrencyReward silver = Scaled(experience, kForExp);
  silver.currencyType = CurrencyType_Silver;
  return silver;
}

// Base battles give points for blueprints instead.
bool PaysSilver(const BattleResult& result) { return result.matchMode != EMatchMode::EMatchModePVPDefend; }

void PayInBlueprintPoints(Earned& earned, TRoleReport& report) {
  constexpr std::int64_t kSilverEach = 300;
  report.meterial.Make() = {
      .base = std::uint32_t(TotalOf(earned.silver) / kSilverEach), .beilv = 1, .currencyType = CurrencyType_BluePrint};
  earned.silver = {.currencyType = CurrencyType_Silver};
}

// The first victory of a day counts twice. Players read that it brings twice the silver, so it waits for a battle that
// pays some.
void FirstVictory(Earned& earned) {
  if (!earned.result.Won(earned.of) || !PaysSilver(earned.result)) return;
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
  // A mission that was lost at once pays nothing that could be doubled.
  if (WithoutBonuses(earned.exp) > 0 && use(emDoubleTyppe_Exp)) earned.Add(earned.exp, "ID_BattleDoubleCard", 100);
  if (PaysSilver(earned.result) && WithoutBonuses(earned.silver) > 0 && use(emDoubleTyppe_Money))
    earned.Add(earned.silver, "ID_BattleDoubleCard", 100);
  if (earned.finds > 0) earned.finds += DoubleCards::Use(earned.player, emDoubleTyppe_Drop);
}

// ---- finds

struct Find {
  std::uint32_t item;  // 0: nothing
  std::uint32_t count;
  std::int64_t weight, rank;
};
using Draws = std::map<std::string, std::vector<Find>>;

Draws ReadDraws(const Lobby& lobby) {
  Draws draws;
  for (const DataRow& row : ServerRows(lobby, "battle_rewards.tsv")) {
    const Find find{std::uint32_t(row.Number("item")), std::uint32_t(row.Number("count")), row.Number("weight"),
                    row.Number("rank")};
    draws[row.Text("draw")].push_back(find);
  }
  return draws;
}

void Draw(Lobby& lobby, const std::vector<Find>& alternatives, std::uint32_t rank, std::vector<TItemReward>& found) {
  const auto weight = [rank](const Find& one) { return one.rank <= std::int64_t(rank) ? one.weight : 0; };
  const auto drawn = ChooseByWeight(alternatives, weight, [&](std::uint64_t sum) { return lobby.Random() % sum; });
  if (drawn != alternatives.end() && drawn->item) found.push_back({.itemId = drawn->item, .count = drawn->count});
}

// ---- the whole reward

// Missions take as long as their players do, so the reward depends on the time.
TCurrencyReward ScaledByTime(const TCurrencyReward& earned, std::int64_t seconds) {
  constexpr std::int64_t kBattle = 240;  // s
  return Scaled(earned, seconds, kBattle);
}

// The reward of one player. Battles give random finds, but missions what their screens promise (StdPveMode).
class Reward {
public:
  Reward(Player& player, const BattleResult& result, BattleResult::Of& of)
      : player_(player),
        result_(result),
        of_(of),
        report_(of.report),
        isTower_(result.matchMode == EMatchMode::EMatchModeClimbingTower),
        isMission_(isTower_ || IsMission(result.matchMode)),
        isPromised_(isMission_ && GetMetaData<StdPveMode>(std::int64_t(result.matchMode))),
        isEndless_(isPromised_ && result.matchMode == EMatchMode::EMatchModeInfinite) {
    if (isPromised_ && !isTower_) report_.pveFirstS = false;
  }

  // Also for players who get nothing else.
  void ChangeLadderScore(int change) {
    if (!IsRanked()) return;
    const Ladder& ladder = player_.lobby.Part<Ladder>();
    report_.deserterLevel = result_.Forfeits(of_);
    report_.rankScore = std::int32_t(ladder.ScoreOf(player_, Kind()));  // a new season may have begun meanwhile
    // Idle players can't claim the season's grades.
    if (change || !report_.robot) ladder.Change(player_, Kind(), change);
  }

  void Give(const Draws& draws) {
    if (report_.noFule || report_.robot || of_.deserted) return;
    // What brings no finds, such as a lost mission, doesn't use up one of the day's rewards.
    const bool counts = isPromised_ ? (isEndless_ || result_.Won(of_)) && of_.share >= kLongEnough : !HasThrownItAway();
    const bool finds =
        counts && of_.share >= kLongEnough && (!isEndless_ || ReachesFinds(result_)) &&
        player_.lobby.Part<Calendar>().CountRun(player_, std::uint32_t(result_.matchMode), result_.seconds);
    const Earned earned = Earn(finds);
    // First what is certain, such as the prize for a place: results show the first few.
    for (const ItemCount& one : earned.found)
      report_.itemRewards.push_back({.itemId = std::uint32_t(one.id), .count = std::uint32_t(one.count)});
    if (counts && isPromised_) FindWhatIsPromised(finds);
    if (finds && !isPromised_)
      for (const auto& [draw, alternatives] : draws)
        for (int times = draw == "materials" ? earned.finds : 1; times > 0; --times)
          Draw(player_.lobby, alternatives, player_.Level(), report_.itemRewards);
    GiveMoney(earned);
    Items found;
    for (const TItemReward& one : report_.itemRewards) found.push_back({one.itemId, one.count});
    report_.itemRewards = ListOf<TItemReward>(player_.Give(found, kResultShows));
    Did(player_, PROTO_TASKCOND::ETaskCondType_FightGetGold, TotalOf(earned.silver));
  }

private:
  static constexpr Source kResultShows{.show = emItemShowType_None};
  static constexpr float kLongEnough = 0.5f;  // share of the battle that players must fight to find something

  // Whoever lets their vehicle fall or drown at the start can lose any number of battles, each in a second.
  bool HasThrownItAway() const {
    constexpr std::int64_t kShort = 60;  // s
    return of_.killedItself && !result_.Won(of_) && result_.seconds < kShort;
  }
  bool IsRanked() const { return result_.matchMode == EMatchMode::EMatchModeLadder; }
  Ladder::Kind Kind() const { return Ladder::KindOf(std::uint32_t(report_.teamMatch)); }

  // Experience and silver, with all bonuses.
  Earned Earn(bool finds) {
    const TCurrencyReward whole = ExperienceOf(result_, of_);
    const TCurrencyReward exp = isMission_ ? ScaledByTime(whole, result_.seconds) : whole;
    Earned earned{player_, result_, of_, exp, SilverFor(exp)};
    earned.finds = !finds || isPromised_ ? 0 : result_.Won(of_) ? 2 : 1;
    for (const auto& change : player_.lobby.Part<Earnings>().changes) change(earned);
    if (!PaysSilver(result_)) PayInBlueprintPoints(earned, report_);
    report_.exp.Make() = earned.exp;
    report_.gold.Make() = earned.silver;
    return earned;
  }

  void FindWhatIsPromised(bool finds) {
    if (isEndless_) return FindInWaves(player_, result_, finds, of_);
    if (isTower_) return;  // its floors have rewards of their own
    const bool doubled =
        finds && DoubleCards::Use(player_, PROTO_DOUBLE_REWARD::emDoubleTyppe_Drop, std::uint32_t(result_.matchMode),
                                  DifficultyOf(player_.lobby, result_));
    FindInMission(player_, result_, !finds ? 0 : doubled ? 2 : 1, report_);
  }

  void GiveMoney(const Earned& earned) {
    Items money{{MoneyItem(CurrencyType_Silver), TotalOf(earned.silver)},
                {MoneyItem(CurrencyType_Exp), TotalOf(earned.exp)}};
    if (report_.meterial) money.push_back({MoneyItem(report_.meterial->currencyType), TotalOf(*report_.meterial)});
    if (IsRanked()) {
      constexpr std::int64_t kWithoutVictory = 2;
      const std::int64_t honour =
          result_.Won(of_) ? player_.lobby.Part<Ladder>().HonorOf(player_, Kind()) : kWithoutVictory;
      report_.incRankMoney = std::int32_t(honour);
      report_.rankMoneyBL = 1;
      money.push_back({MoneyItem(CurrencyType_Honor), honour});
    }
    player_.Give(money, kResultShows);
  }

  Player& player_;
  const BattleResult& result_;
  BattleResult::Of& of_;
  TRoleReport& report_;
  const bool isTower_, isMission_, isPromised_, isEndless_;
};

}  // namespace

void RewardFeature(Lobby& lobby) {
  lobby.Tables("battle_rewards", {"CREATE TABLE rewarded (role INTEGER PRIMARY KEY, battle TEXT)"});
  auto& changes = lobby.Part<Earnings>().changes;
  changes.push_back(FirstVictory);
  changes.push_back(UseDoubleCards);
  // Where nobody respawns, players can leave after their destruction and begin the next battle. A modified game could
  // do so a hundred times an hour; others fight about 17 battles, and stay in most of them.
  constexpr double kBattles = 20, kMinutesEach = 2;
  const auto leavers = std::make_shared<RateLimits<RoleId>>(kBattles, 1 / (kMinutesEach * Clock::kMinute));
  lobby.Part<Fights>().OnEnded([&lobby, leavers](BattleResult& result) {
    const Draws draws = ReadDraws(lobby);
    for (BattleResult::Of& of : result.seats)
      if (!of.role.empty()) of.report.robot = !HasFought(of);
    const std::vector<int> ladder = Ladder::ChangesOf(result);
    for (std::size_t seat = 0; seat < result.seats.size(); ++seat) {
      BattleResult::Of& of = result.seats[seat];
      const RoleId role = RoleOf(of.role);
      // The result lists everybody's change, also that of computer players.
      if (result.matchMode == EMatchMode::EMatchModeLadder) of.report.incRankScore = ladder[seat];
      // Players are rewarded once for each battle.
      if (!role ||
          !lobby.db.Run("INSERT INTO rewarded VALUES (?, ?) ON CONFLICT DO UPDATE SET battle = excluded.battle "
                        "WHERE battle <> excluded.battle",
                        role, result.battle))
        continue;
      Player player = lobby.Of(role);
      Reward reward(player, result, of);
      reward.ChangeLadderScore(ladder[seat]);
      if (of.present || leavers->Take(role, Clock::Now())) reward.Give(draws);
    }
  });
}
