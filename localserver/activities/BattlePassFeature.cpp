/*
 * Connects the season's battle pass to the lobby: its tasks bring experience, and levels are sold
 * for gold or play money. The list of open tasks isn't stored but worked out from the tables and
 * the current week at each call, while `kPassTasks` knows how far the player is with each.
 * Experience from claimed or settled tasks goes to `Passes::Gain`. On entering and at each new
 * day, weekly tasks that are over are settled before the pass is sent, so that the player sees a
 * level that already includes them.
 */
#include "base/Format.h"
#include "localserver/activities/Online.h"
#include "localserver/activities/Passes.h"
#include "localserver/activities/Seasons.h"
#include "localserver/activities/TaskCounts.h"
#include "localserver/activities/UnclaimedRewards.h"
#include "localserver/economy/Charges.h"
#include "localserver/lobby/NeedRow.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/activities/TaskConditions.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

using namespace localserver;

namespace {

constexpr PassKind kPass = PassKind::Battle;

// ---- tasks: some restart daily, others begin in one of the season's four weeks and stay

TaskBook::Task PassTask(const StdTaskBattlePass& row) {
  // The period also decides who settles a task: `EndPassTasks` treats both kinds,
  // `EndWeeklyPassTasks` only those with `Period::Month`.
  return {.id = std::uint32_t(row.protoID),
          .conditions = TaskConditions::Of(row),
          .period = PassLevels::WeekOf(row) ? Period::Month : Period::Day};
}

// In week 2, rows of weeks 1 and 2 are open unless they are over, and those of week 3 are still
// missing. Daily rows have week 0, which is why they pass the same comparison.
std::vector<TaskBook::Task> OpenPassTasks(const Player&) {
  std::vector<TaskBook::Task> tasks;
  if (!Passes::HasTasks()) return tasks;
  const int now = Passes::Week();
  for (const StdTaskBattlePass& row : GetMetaDataMap<StdTaskBattlePass>())
    if (PassLevels::WeekOf(row) <= now && !PassLevels::IsOver(row, now)) tasks.push_back(PassTask(row));
  return tasks;
}
// Declared ahead because `kPassTasks` refers to it, while its body uses `kPassTasks` through
// `CountPassTasks`.
Items EndPassTasks(const Player& player);
constexpr TaskBook kPassTasks{"pass", OpenPassTasks, [](const Player&, std::uint32_t) { return Items(); },
                              EndPassTasks};

std::uint32_t MinutesToday(const Player& player) {
  return std::uint32_t(player.lobby.Part<Online>().Minutes(player, Period::Day));
}

void SendPassTasks(const Player& player) {
  player.Send(PROTO_BATTLEPASS::TSM_TASK_LIST{.task = kPassTasks.Records<PROTO_BATTLEPASS::stTask>(player),
                                              .cur_week = std::uint32_t(Passes::Week()),
                                              .online_time = MinutesToday(player)});
}
void SendPassTask(const Player& player, std::uint32_t id) {  // 0: sends only the online time
  PROTO_BATTLEPASS::TSM_TASK_UPDATE message{.cur_week = std::uint32_t(Passes::Week()),
                                            .online_time = MinutesToday(player)};
  // If nothing is found, the message goes out without a task, but still with the week and the
  // online time.
  if (const auto task = kPassTasks.Find(player, id)) kPassTasks.Fill(player, *task, message.task.Make());
  player.Send(std::move(message));
}

// The caller must hand the result to `Passes::Gain`: the task is already claimed by then, so the
// experience would be lost otherwise.
std::int64_t ClaimPassTask(const Player& player, std::uint32_t id) {  // returns the experience for the pass
  kPassTasks.Claim(player, id);
  return GetMetaData<StdTaskBattlePass>(id)->BattlePassExp;
}

// Completed tasks count even if the player hasn't claimed them.
template <class F> void CountPassTasks(const Player& player, F&& ends) {
  std::int64_t exp = 0;
  // Walks through the whole table instead of `OpenPassTasks`, because tasks that are over are
  // missing from that list.
  for (const StdTaskBattlePass& row : GetMetaDataMap<StdTaskBattlePass>()) {
    const TaskBook::Task task = PassTask(row);
    if (!ends(row, task.period) || kPassTasks.StatusOf(player, task) != kTaskWaits) continue;
    kPassTasks.Settle(player, {task});
    exp += row.BattlePassExp;
  }
  // One gain for the whole sum: tasks worth 100, 100 and 50 raise the pass once by 250.
  if (exp && player.MayUse(FunctionType::BattlePass)) player.lobby.Part<Passes>().Gain(player, kPass, exp);
}

// The daily ones at the end of their day, the weekly ones after the four weeks (special ones: after their week), or at
// the end of the season for players who haven't been here since.
Items EndPassTasks(const Player& player) {
  // Looked up once, before the loop. Without tasks at that time the daily ones don't count, but
  // those of the weeks still do.
  CountPassTasks(player, [&, hadTasks = Passes::HasTasks(player.lobby.Time())](const auto&, Period period) {
    return UnclaimedRewards::Ends(player, period) && (hadTasks || period != Period::Day);
  });
  // There are no items to hand over: the experience has gone straight to the pass.
  return {};
}
// Runs at every entry and every new day. This relies on a settled task no longer being
// `kTaskWaits`, or its experience would be added again.
void EndWeeklyPassTasks(const Player& player) {
  CountPassTasks(player, [](const StdTaskBattlePass& row, Period period) {
    return period == Period::Month && (!Passes::HasTasks() || PassLevels::IsOver(row, Passes::Week()));
  });
}

// ---- purchases

void SellForPlayMoney(Lobby& lobby, Passes& passes) {
  // Games use these words; some have the first one for the career's honour with levels, too. The offer's row defines
  // which pass it belongs to.
  for (const auto& [tag, word] : {std::pair("pass*", "2|"), {"career*", "4|1|"}, {"career*", "2|"}})
    lobby.Part<Charges>().AddSeller(
        {.tag = tag,
         .word = word,
         .costs = [](const Sale& sale) { return NeedRow<StdBattlepassBuy>(sale.Id(0)).price; },
         .check =
             [&passes](const Player& player, const Sale& sale) {
               // The result isn't used, so a refusal has to come as an exception. A sale for play
               // money is for one piece, hence the count of 1 here and in `give`.
               passes.Check(player, NeedRow<StdBattlepassBuy>(sale.Id(0)), 1);
               return Offered{.period = player.lobby.Part<Seasons>().Now()};
             },
         .give = [&passes](Player& player,
                           const Sale& sale) { passes.Sell(player, NeedRow<StdBattlepassBuy>(sale.Id(0)), 1); }});
}

// Everything that can refuse the purchase comes before the payment. A request whose `activity_id`
// is 0 skips the comparison with the current season.
void BuyForGold(const Passes& passes, const Player& player, const PROTO_BATTLEPASS::TCM_BUY_LEVEL& request) {
  const StdBattlepassBuy& offer = NeedRow<StdBattlepassBuy>(request.stdID);
  // The next season has begun since the player has agreed.
  if (request.activity_id && request.activity_id != passes.SetNow(PassKind(offer.StdBattlepassType)))
    throw Refused(eCharge_Changed);
  passes.Check(player, offer, request.buy_count);
  const Items price = PassLevels::PriceOf(offer, request.buy_count);
  // An offer without a price would give its levels away. Only the first item of the price is
  // looked at.
  if (price.empty() || price[0].count <= 0) throw Refused(eRoom_NotForSale);
  player.Pay(price);
  passes.Sell(player, offer, request.buy_count);
}

// "@pass 10" sets level 10 of the battle pass, "@pass 10 honour" also honour, "@pass 10 career" level 10 of the career
// pass.
std::string CheatPass(const Passes& passes, const Player& player, const Lobby::Words& words) {
  // Finds the word at any position, so "@pass 10 career honour" works in either order.
  const auto has = [&words](const char* word) { return std::ranges::count(words, word) > 0; };
  const PassKind kind = has("career") ? PassKind::Career : kPass;
  const Passes::State before = passes.Of(player, kind);
  // Honour can be added but not taken away by the cheat. Without a number it sets level 1.
  passes.Set(player, kind, {.level = words.Number(0, 1), .honour = before.honour || has("honour")});
  return Format("Level {0}", passes.Of(player, kind).level);
}

}  // namespace

// The season's battle pass, with its tasks. The career pass is in CareerPassFeature.cpp.
void BattlePassFeature(Lobby& lobby) {
  using namespace PROTO_BATTLEPASS;
  Passes& passes = lobby.Part<Passes>();
  const auto send = [&passes](Player& player) {
    EndWeeklyPassTasks(player);
    passes.Send(player, kPass);
    SendPassTasks(player);
  };
  lobby.OnEnter(send);
  lobby.OnNewDay(send);
  lobby.Part<Seasons>().OnEnded([](const Player& player, std::int64_t) { SendPassTasks(player); });
  lobby.Part<TaskCounts>().Follow(kPassTasks, [](Player& player, const std::vector<std::uint32_t>& tasks, auto*) {
    for (const std::uint32_t id : tasks) SendPassTask(player, id);
  });
  lobby.On([&passes](Player& player, const TCM_REWARD& request) { passes.Claim(player, kPass, request.id_list); });
  lobby.On([&passes](Player& player, const TCM_TASK_BATTLEPASS_GETREWARD& request) {
    Passes::Need(player, kPass);
    // The claim comes before the message, which therefore shows the task's new status, and before
    // the gain, so that a refused claim brings no experience.
    const std::int64_t exp = ClaimPassTask(player, request.taskstdid);
    SendPassTask(player, request.taskstdid);
    passes.Gain(player, kPass, exp);
  });
  using PROTO_CMD_TYPE::CMD_TYPE_BATTLEPASS;
  lobby.On(CMD_TYPE_BATTLEPASS, CM_TASK_BATTLEPASS_ONEKEY, [&passes](Player& player) {
    Passes::Need(player, kPass);
    std::int64_t exp = 0;
    // Only waiting tasks are claimed, so one that isn't complete doesn't spoil the request for the
    // others.
    for (const TaskBook::Task& task : OpenPassTasks(player))
      if (kPassTasks.StatusOf(player, task) == kTaskWaits) exp += ClaimPassTask(player, task.id);
    // No experience means that there was nothing to claim.
    if (!exp) throw Refused(eSign_NotNow);
    SendPassTasks(player);
    passes.Gain(player, kPass, exp);
  });
  lobby.On(CMD_TYPE_BATTLEPASS, CM_TASK_ONLINE_REFRESH, [](Player& player) { SendPassTask(player, 0); });
  lobby.On([&passes](Player& player, const TCM_BUY_LEVEL& request) { BuyForGold(passes, player, request); });
  SellForPlayMoney(lobby, passes);
  lobby.Cheat("pass",
              [&passes](Player& player, const Lobby::Words& words) { return CheatPass(passes, player, words); });
}
