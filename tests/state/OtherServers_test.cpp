// Other servers keep to the protocol, but not to the habits of our own: they send only what has changed, and leave out
// what is an extension of ours.
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_ARMY_ACTIVITY.h"
#include "protocol/PROTO_ARMY_FRAME.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_CAREER.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FLASHSALEGIFT.h"
#include "protocol/PROTO_FRIEND.h"
#include "protocol/PROTO_GASHAPON.h"
#include "protocol/PROTO_LOTTERY.h"
#include "protocol/PROTO_PEAK_CHALLENGE.h"
#include "protocol/PROTO_RICHMAN.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "protocol/PROTO_ROOM_MAIN.h"
#include "protocol/PROTO_SELECT_PACKET.h"
#include "protocol/PROTO_SHOOTING.h"
#include "protocol/PROTO_SHOP.h"
#include "protocol/PROTO_SOLDER.h"
#include "protocol/PROTO_TASKDAILY.h"
#include "protocol/PROTO_TASKHALFMONTH.h"
#include "rules/activities/TaskStatus.h"
#include "state/activities/ActivityDateManager.h"
#include "state/activities/board_game/MonoplyGameManager.h"
#include "state/activities/career/CareerManager.h"
#include "state/activities/carnival/CarnivalDataManager.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "state/activities/pass/BattlePassManager.h"
#include "state/activities/tasks/DailyTasks.h"
#include "state/economy/draws/boxes/LotteryServerData.h"
#include "state/economy/draws/capsules/CapsuleToyUIManager.h"
#include "state/economy/draws/medals/MedalLotteryManager.h"
#include "state/economy/draws/targets/TurntableDatas.h"
#include "state/economy/giftbags/CardDatas.h"
#include "state/economy/giftbags/GiftOfChoiceDatas.h"
#include "state/economy/giftbags/TimedBagDatas.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/economy/shop/ShopGoods.h"
#include "state/economy/shop/ShopLotteries.h"
#include "state/economy/shop/ShopOffers.h"
#include "state/match/RankBoard.h"
#include "state/social/chat/ChatOutbox.h"
#include "state/social/chat/ChatRequests.h"
#include "state/social/comrades/SolderFriendDataManager.h"
#include "state/social/guild/LegionBasicInfoDataManager.h"
#include "state/social/guild/LegionDataMod.h"
#include "state/social/guild/campwar/CampDatas.h"
#include "state/social/people/FriendDataManager.h"
#include "state/social/people/OtherRoles.h"
#include "tables/row_names.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>

namespace other_servers_test {

// A fixed moment, so texts with a date in them can be compared. It fits in 32 bits, which the
// constants derived from it below rely on.
constexpr std::int64_t kNow = 1'935'000'000;

// Writes the entries in the order of the log, so a comparison also notices a changed order. Each
// entry is followed by a space, the last one too, and the expected texts end with it.
std::string Ids(const TaskLog& log) {
  std::string ids;
  for (const TaskLog::Entry& one : log.All()) ids += std::to_string(one.id) + ":" + std::to_string(one.status) + " ";
  return ids;
}
// The same for goods, with the number bought in place of the status.
std::string Ids(const std::vector<PROTO_SHOP::TShopItemInfo>& goods) {
  std::string ids;
  for (const auto& one : goods) ids += std::to_string(one.id) + ":" + std::to_string(one.buy_count) + " ";
  return ids;
}
// Plays both halves of a login: the client's request, and the server's notice that its data begin.
// Lists that come after this replace what was known from the previous session.
void BeginLogin() {
  NetSubsystem::Send(PROTO_ROOM_MAIN::TCM_LOGIN{});
  EventSubsystem::InnerProcessMessage(
      MessageObject::New(PROTO_CMD_TYPE::CMD_TYPE_ROOM_MAIN, PROTO_ROOM_MAIN::SM_DATA_BEGIN));
}

// Each case sends a list and then something that changes it.
struct Change {
  // Printed when the case fails.
  const char* what;
  // A plain function pointer, so the lambdas of the cases can't capture anything. What they share
  // has to be static or a constant, as kDaily and kNow are.
  void (*play)(PlayerRig& ui);
  // Called after play, while the same rig still exists; it turns the state into a text to compare.
  std::string (*see)();
  const char* expected;
};

TEST(OtherServers, ChangesLeaveTheRestAsItWas) {
  using namespace PROTO_SHOP;
  using PROTO_TASKDAILY::TSM_TASKDAILY_LIST, PROTO_TASKDAILY::TSM_TASKBATTLEPASS_LIST;
  static constexpr auto kDaily = [] { return Ids(DailyTasks::Ins().daily); };
  const Change cases[] = {
      {"daily tasks in two lists",
       [](PlayerRig& ui) {
         ui.Receive(TSM_TASKBATTLEPASS_LIST{.task = {{.taskstdid = 7}}});
         ui.Receive(TSM_TASKDAILY_LIST{.task = {{.taskstdid = 1}, {.taskstdid = 2}}});
         // Names task 2 alone. Task 1 of the same list and task 7 of the other one must stay, as
         // both lists end up in one log.
         ui.Receive(TSM_TASKDAILY_LIST{.task = {{.taskstdid = 2, .status = kTaskWaits}}});
       },
       kDaily, "7:0 1:0 2:1 "},
      {"daily tasks of the next day",
       [](PlayerRig& ui) {
         ui.Receive(TSM_TASKDAILY_LIST{.task = {{.taskstdid = 1}, {.taskstdid = 2}}, .whole = true});
         // Here whole is set, so the tasks that the list doesn't name are gone, unlike in the case
         // before.
         ui.Receive(TSM_TASKDAILY_LIST{.task = {{.taskstdid = 3}}, .whole = true});
       },
       kDaily, "3:0 "},
      {"daily tasks of the next day, of a server that doesn't say so",
       [](PlayerRig& ui) {
         ui.Receive(TSM_TASKBATTLEPASS_LIST{.task = {{.taskstdid = 7}}});
         // After this, task 1 has been claimed and the reward of task 2 waits. Task 4 will wait as
         // well, while 3 and 5 are still running when the next day comes.
         ui.Receive(TSM_TASKDAILY_LIST{
             .task = {{.taskstdid = 1, .status = kTaskClaimed}, {.taskstdid = 2, .status = kTaskWaits}}});
         ui.Receive(TSM_TASKDAILY_LIST{.task = {{.taskstdid = 3}, {.taskstdid = 4, .status = kTaskWaits}}});
         ui.clock.Advance(3600);
         ui.Receive(TSM_TASKDAILY_LIST{.task = {{.taskstdid = 5}}});  // a part
         ui.clock.Advance(3600);
         // This list begins the day: task 1 is back at 0 although it was claimed, and the running
         // tasks 3 and 5 disappear. Task 2 is not in the list but stays, since its reward can
         // still be claimed.
         ui.Receive(TSM_TASKDAILY_LIST{
             .task = {{.taskstdid = 1}, {.taskstdid = 6}, {.taskstdid = 8}, {.taskstdid = 9}, {.taskstdid = 10}}});
         // Task 4 would stay for the same reason as task 2. The server refuses the claim, however,
         // and that takes it out of the log, so it is missing from the expected text.
         DailyTasks::Ins().claimed = 4;
         ui.Receive(PROTO_TASKDAILY::TSM_TASKDAILY_ERROR{.error = 1});
       },
       kDaily, "7:0 1:0 2:1 6:0 8:0 9:0 10:0 "},
      {"a new login",
       [](PlayerRig& ui) {
         ui.Receive(TSM_TASKDAILY_LIST{.task = {{.taskstdid = 1}, {.taskstdid = 2}}});
         // Without the login the next list would be a mere change, and the result would be 1:0
         // 2:0.
         BeginLogin();
         ui.Receive(TSM_TASKDAILY_LIST{.task = {{.taskstdid = 2}}});
       },
       kDaily, "2:0 "},
      {"gift bags",
       [](PlayerRig& ui) {
         using namespace PROTO_FLASHSALEGIFT;
         const auto bag = [](std::uint32_t id) {
           TGiftInfo info{.ID = id, .SurplusTime = 3600};
           info.MainItem.Make() = {.ItemID = 2001, .ItemCount = 1};
           return info;
         };
         ui.Receive(TSM_GIFT_LIST{.list = {bag(1)}});
         // Lists only the second bag, which says nothing about the first.
         ui.Receive(TSM_GIFT_LIST{.list = {bag(2)}});
       },
       [] { return std::string(TimedBagDatas::Ins().Find(1) && TimedBagDatas::Ins().Find(2) ? "both" : "one"); },
       "both"},
      {"a gift bag without an end",
       [](PlayerRig& ui) {
         // SurplusTime is left at 0. That means a bag without an end and not one that has just
         // ended, so it can still be bought a week later.
         PROTO_FLASHSALEGIFT::TGiftInfo info{.ID = 1};
         info.MainItem.Make() = {.ItemID = 2001, .ItemCount = 1};
         ui.Receive(PROTO_FLASHSALEGIFT::TSM_GIFT_LIST{.list = {info}});
         ui.clock.Advance(7 * 86400.);
       },
       [] { return std::string(TimedBagDatas::Ins().Find(1)->CanBuy() ? "on offer" : "over"); }, "on offer"},
      {"newcomers of a mentor",
       [](PlayerRig& ui) {
         ui.Receive(PROTO_SOLDER::TSM_SOLDER_LIST{.RoleID = {"11"}});
         // Adds a newcomer; the list isn't replaced.
         ui.Receive(PROTO_SOLDER::TSM_SOLDER_LIST{.RoleID = {"12"}});
       },
       [] { return std::to_string(SolderFriendDataManager::Ins().GetSolderList().size()); }, "2"},
      {"tasks of the career",
       [](PlayerRig& ui) {
         using namespace PROTO_CAREER;
         ui.Receive(TSM_CAREER_TASK_LIST{.TaskList = {{.taskstdid = 1}}});
         // The tasks of the career are kept by the pass of that kind, and a second list adds to
         // them just as with the daily ones.
         ui.Receive(TSM_CAREER_TASK_LIST{.TaskList = {{.taskstdid = 2}}});
       },
       [] { return Ids(BattlePassManager::Of(PassKind::Career).Tasks.tasks); }, "1:0 2:0 "},
      {"the price of a draw for tickets",
       [](PlayerRig& ui) {
         const TLotteryInfo offer{.shop_id = 2002, .id = 51, .cost_item_id = 705178, .cost_item_count = 1};
         ui.Receive(TSM_SHOP_LOTTERY1{.shop_id = 2002, .lottery_list = {offer}});
         // The update has the new luck but no price. Its zeros must be read as left out; copied
         // over the offer they would make the draw free.
         ui.Receive(TSM_LOTTERY_UPDATE{.shop_id = 2002, .update_list = {{.shop_id = 2002, .id = 51, .luck = 3}}});
       },
       [] {
         const auto* offer = ShopLotteries::Ins().GetShopLottery(2002, 51);
         return offer ? std::to_string(offer->cost_item_id) + " " + std::to_string(offer->luck) : "";
       },
       "705178 3"},
      {"an event of several days",
       [](PlayerRig& ui) {
         using namespace PROTO_TASKHALFMONTH;
         // The first message has the points, the day and the dates; the event began 200'000
         // seconds, about 2.3 days, before kNow, which is why this is its third day.
         ui.Receive(TSM_TASKHALFMONTH_DATA{.data_list = {{.task_id = 1}},
                                           .active_value = 30,
                                           .cur_day = 3,
                                           .begin_time = kNow - 200'000,
                                           .expire_time = kNow + 900'000,
                                           .group_id = 1});
         ui.Receive(TSM_TASKHALFMONTH_REWARD_LIST{.task_list = {1}, .group_id = 1});
         // Only a task and the group are given. Points, day and begin are 0 in this message and
         // must keep their earlier values; the date that WhenOpen prints depends on the begin.
         ui.Receive(TSM_TASKHALFMONTH_DATA{.data_list = {{.task_id = 2}}, .group_id = 1});
       },
       [] {
         const EventTasks& event = HalfMonthDataManager::Ins().events;
         return Format("{0} points on day {1}, {2}", event.points, event.day, event.WhenOpen(event.plan.days[0].id));
       },
       "30 points on day 3, From 2031-04-24"},
      {"goods of an offer",
       [](PlayerRig& ui) {
         ui.Receive(TSM_SHOP_RECOMMEND1{
             .shop_id = 5002, .shop_items_list = {{.shop_group = 5201, .items_list = {{.id = 1}, {.id = 2}}}}});
         // Goods are matched by their id: 1 isn't mentioned and stays, 2 gets its new count, and 3
         // is added at the end. The count of the group itself is taken over too.
         ui.Receive(TSM_SHOP_RECOMMEND_UPDATE{
             .shop_id = 5002,
             .shop_items_list = {
                 {.shop_group = 5201, .buy_count = 1, .items_list = {{.id = 2, .buy_count = 1}, {.id = 3}}}}});
       },
       [] {
         const auto* group = ShopOffers::Ins().Find(5002, 5201);
         return group ? std::to_string(group->buy_count) + " " + Ids(group->items_list) : "";
       },
       "1 1:0 2:1 3:0 "},
      {"an offer of one bag, without the bag",
       [](PlayerRig& ui) {
         ui.Receive(TSM_SHOP_RECOMMEND1{.shop_id = 5002,
                                        .shop_items_list = {{.shop_group = 5201, .items_list = {{.id = 1}}}}});
         // The group says that it was bought twice but names no goods. As it has just one bag, the
         // 2 must also appear as the count of that bag.
         ui.Receive(
             TSM_SHOP_RECOMMEND_UPDATE{.shop_id = 5002, .shop_items_list = {{.shop_group = 5201, .buy_count = 2}}});
       },
       [] { return Ids(ShopOffers::Ins().Find(5002, 5201)->items_list); }, "1:2 "},
      {"offers of a shop in two lists",
       [](PlayerRig& ui) {
         // Two messages with one group each, neither of them marked as whole, so the second adds
         // to the shop.
         for (const std::uint32_t group : {5202u, 5201u})
           ui.Receive(TSM_SHOP_RECOMMEND1{.shop_id = 5002,
                                          .shop_items_list = {{.shop_group = group, .items_list = {{.id = group}}}}});
       },
       [] { return std::to_string(ShopOffers::Ins().GetShopRecommendInfos(5002).size()); }, "2"},
      {"offers of another week",
       [](PlayerRig& ui) {
         // The same two messages marked as whole: the second now replaces the first, and group
         // 5101 is gone.
         for (const std::uint32_t group : {5101u, 5102u})
           ui.Receive(TSM_SHOP_RECOMMEND1{
               .shop_id = 5001, .shop_items_list = {{.shop_group = group, .items_list = {{.id = 1}}}}, .whole = true});
       },
       [] { return std::string(ShopOffers::Ins().Find(5001, 5101) ? "both" : "the new one"); }, "the new one"},
      {"the rewards of a card",
       [](PlayerRig& ui) {
         using namespace PROTO_CARD;
         ui.Receive(TSM_CARD_LIST{.List = {{.cardname = Cards::kMonth, .itemeveryday = {{2001, 5}}}}});
         TSM_CARD_UPDATE update;
         // Tells only that the card was bought. Its daily rewards came with the list and must
         // still be there, hence one reward in the expected text.
         update.card.Make() = {.cardname = Cards::kMonth, .isbuy = true};
         ui.Receive(std::move(update));
       },
       [] {
         const auto* card = CardDatas::Ins().GetCardByName(Cards::kMonth);
         return card ? std::to_string(card->isbuy) + " " + std::to_string(card->itemeveryday.size()) : "";
       },
       "1 1"},
      {"what was claimed in the pass",
       [](PlayerRig& ui) {
         using namespace PROTO_BATTLEPASS;
         ui.Receive(TSM_BATTLEPASS{.level = 2,
                                   .reward_list = {1101},
                                   .buy_list = {{.stdID = 3, .count = 2}},
                                   .cumtom_param_list = {"ID_Season"},
                                   .activity_id = 11});
         // The level is replaced, but the claimed rewards are joined: 1101 and 1102 make 2. The
         // purchases and the parameters are missing from the update and stay as they were.
         ui.Receive(TSM_BATTLEPASS_UPDATE{.level = 3, .reward_list = {1102}, .activity_id = 11});
       },
       [] {
         BattlePassManager& pass = BattlePassManager::Of(PassKind::Battle);
         return std::to_string(pass.BattlePassLevel) + " " + std::to_string(pass.BPRewardList.size()) + " " +
                std::to_string(pass.BuyList[3]) + " " + std::to_string(pass.Bpcumtom_param_list.size());
       },
       "3 2 2 1"},
      {"the winners of a board that had none",
       [](PlayerRig& ui) {
         using namespace PROTO_ACTIVITY;
         // The board arrives without a log, so the lines that follow find nothing to be added to
         // and must create it.
         ui.Receive(TSM_ACTIVITY_MEDAL{.medal_list = {{.medal_id = 1}}});
         TSM_ACTIVITY_MEDAL_LOG lines;
         lines.medal_log.Make() = {.medal_id = 1, .log_list = {{.role_id = "5"}}};
         ui.Receive(std::move(lines));
       },
       [] { return std::to_string(MedalLotteryManager::Ins().GetMedalLotteryLogList(1).size()); }, "1"},
      {"the log of the targets, whose lines are numbered anew each day",
       [](PlayerRig& ui) {
         using namespace PROTO_SHOOTING;
         ui.Receive(TSM_SHOOTING_RESULT{.log = {{.role_id = "old", .time = 1, .id = 1}}});
         // The log in a result replaces the earlier one, so the line called old disappears.
         ui.Receive(TSM_SHOOTING_RESULT{.log = {{.role_id = "first", .time = 2, .id = 9}}});
         // Its id of 1 is lower than the 9 before it, and yet it is the later line. Sorting by id
         // would put it first, and looking for known ids could confuse it with a line of another
         // day.
         ui.Receive(TSM_LOG_ADD{.log_list = {{.role_id = "last", .time = 3, .id = 1}}});
       },
       [] {
         std::string names;
         for (const auto& log : TurntableDatas::Ins().LogList) names += std::string(log.role_id) + " ";
         return names;
       },
       "first last "},
      {"one season of the career",
       [](PlayerRig& ui) {
         using namespace PROTO_CAREER;
         // kMay is the first second of that month in UTC, and June begins 31 days later.
         constexpr std::uint32_t kMay = 1777593600, kJune = kMay + 31 * 86400;
         // The server lists one season only. The month before it must be found all the same, so it
         // has to follow from the one that is known.
         ui.Receive(TSM_CAREER{.CareerList = {{.SeasonID = 41, .SeasonBegin = kMay, .SeasonEnd = kJune}}});
       },
       [] { return std::string(CareerManager::Ins().FindSeason(2026, 4) ? "April, too" : "only May"); }, "April, too"},
      {"a player's last supply box",
       [](PlayerRig& ui) {
         PROTO_LOTTERY::TLotteryItem pool{.lottery_id = 1, .box_count = {1}, .progress = {5}};
         ui.Receive(PROTO_LOTTERY::TSM_LOTTERY_RESULT{.item_list = {pool}});
         // Marks that a box of this pool is being opened. An update without a count then means
         // that none is left.
         LotteryServerData::Ins().opening = 1;
         pool.box_count.clear();
         ui.Receive(PROTO_LOTTERY::TSM_LOTTERY_ITEM_UPDATE{.item = pool});
       },
       [] { return std::to_string(LotteryServerData::Ins().BoxCount(1)); }, "0"},
      {"a player's supply boxes after they have claimed a reward for luck",
       [](PlayerRig& ui) {
         PROTO_LOTTERY::TSM_LOTTERY_ITEM_UPDATE claimed;
         ui.Receive(PROTO_LOTTERY::TSM_LOTTERY_RESULT{.item_list = {{.lottery_id = 1, .box_count = {9}}}});
         // There is no count here either, but no box is being opened. The missing count now means
         // unchanged, and the 9 boxes stay.
         claimed.item.Make() = {.lottery_id = 1, .reward_list = {25}};
         ui.Receive(std::move(claimed));
       },
       [] { return std::to_string(LotteryServerData::Ins().BoxCount(1)); }, "9"},
      {"the next places of a collection of guilds",
       [](PlayerRig& ui) {
         using PROTO_ARMY_ACTIVITY::TSM_RANK_RESULT;
         ui.Receive(TSM_RANK_RESULT{.List = {{.Rank = 1, .ID = "G1"}, {.Rank = 2, .ID = "G2"}}});
         // Continues the ranking from place 3 on; the guilds on the places before keep theirs.
         ui.Receive(TSM_RANK_RESULT{.List = {{.Rank = 3, .ID = "G3"}}});
       },
       [] { return std::to_string(ActivityDateManager::Ins().DonateRank("G2")); }, "2"},
      {"a task of the peak event that can be done again",
       [](PlayerRig& ui) {
         using namespace PROTO_PEAK_CHALLENGE;
         ui.Receive(TSM_ACTIVITY_INFO{.TaskList = {{.TaskID = 5, .Repeatable = 1}}, .CurrentTaskID = 5});
         // The task is finished, claimed, and then runs again. The last status must not make it
         // the current task once more: after the claim the player is free to choose, so the id is
         // 0.
         for (const std::uint32_t status : {kTaskWaits, kTaskClaimed, kTaskRuns})
           ui.Receive(TSM_TASK_UPDATE_STATUS{.TaskID = 5, .Status = status});
       },
       [] { return std::to_string(ChallengeActivityManger::Ins().CurrentTaskID); }, "0"},
      {"the places after a collection's last guild",
       [](PlayerRig& ui) {
         using PROTO_ARMY_ACTIVITY::TSM_RANK_RESULT;
         ui.Receive(TSM_RANK_RESULT{.List = {{.Rank = 1, .ID = "G1"}}});
         // Asks for what comes after the only guild that is known.
         ActivityDateManager::SendLegionRank(2, 50);
         // An empty reply to that request means that there are no further places, not that the
         // ranking is empty.
         ui.Receive(TSM_RANK_RESULT{});
       },
       [] { return std::to_string(ActivityDateManager::Ins().DonateRank("G1")); }, "1"},
      {"a full log of a guild that begins with the latest event",
       [](PlayerRig& ui) {
         PROTO_ARMY_FRAME::TSM_LOG_ARMY_LIST log;
         // Fills the log with 100 events in falling order, from 100 down to 1.
         for (std::uint64_t time = 100; time > 0; --time) log.List.push_back({.Time = time});
         ui.Receive(std::move(log));
         PROTO_ARMY_FRAME::TSM_LOG_ARMY_ADD news;
         // One event more than the log holds. The events are put in rising order and the oldest is
         // dropped, so 1 goes and 2 to 101 remain, again 100 of them.
         news.Log.Make() = {.Time = 101};
         ui.Receive(std::move(news));
       },
       [] {
         const auto& log = LegionDataMod::Ins().CacheLogData;
         return Format("{0} to {1}", log.front().Time, log.back().Time);
       },
       "2 to 101"},
  };
  for (const Change& one : cases) {
    // A new rig for each case, since many of them read the same managers; tasks or offers left by
    // one case would appear in the text of the next.
    PlayerRig ui;
    // Must come before play, because the dates in the messages are judged by this time.
    GlobalDatas::Datas().SetCurServerTime(kNow);
    GlobalDatas::Datas().SetMilitaryrank(12);  // unlocks all shops
    one.play(ui);
    EXPECT_EQ(one.see(), one.expected) << one.what;
  }
}

// An event opens by its own message, whatever its id.
TEST(OtherServers, EventsOpenWithoutTheIdsOfOurCalendar) {
  // The event runs for 20 seconds around kNow, so one change of the clock is enough to end it.
  constexpr std::uint32_t kId = 77, kBegin = kNow - 10, kEnd = kNow + 10;
  const struct {
    const char* what;
    void (*open)(PlayerRig& ui);
    bool (*isOpen)();
  } cases[] = {
      {"supply boxes", [](PlayerRig& ui) { ui.Receive(PROTO_LOTTERY::TSM_LOTTERY_OPEN_STATUS{.status = 1}); },
       [] { return LotteryServerData::Ins().isOpen; }},
      {"capsules",
       [](PlayerRig& ui) {
         ui.Receive(PROTO_GASHAPON::TSM_ACTIVITY_INFO{.BeginTime = kBegin, .RewardTime = kEnd, .EndTIme = kEnd});
       },
       [] { return CapsuleToyUIManager::Ins().IsShown(); }},
      {"board game",
       [](PlayerRig& ui) {
         ui.Receive(PROTO_RICHMAN::TSM_RICHMAN_INFO{
             .ShowBegin = kBegin, .ShowEnd = kEnd, .BeginTime = kBegin, .EndTime = kEnd, .ActivityID = kId});
       },
       [] { return MonoplyGameManager::Ins().IsShowRichman(); }},
      {"gifts of choice",
       [](PlayerRig& ui) {
         // The packet names its event but has no dates of its own; they are found in the calendar
         // by this id.
         ui.Receive(PROTO_SELECT_PACKET::TSM_PACKET_LIST{.packet_list = {{.id = 1, .activity_id = kId}}});
       },
       [] { return GiftOfChoiceDatas::Ins().IsOpen(); }},
      {"second first payment",
       [](PlayerRig& ui) {
         // The end comes from the calendar here, too. Comparing it with kEnd shows that the right
         // event was found, and after the end it is no longer given.
         ui.Receive(PROTO_CHARGE::TSM_CHARGE_ITEM{.Items = {{.ItemID = "1", .FirstActiviteID = kId, .ShowType = 2}}});
       },
       [] { return ChargeDatas::Ins().FirstPaymentResetEnds() == kEnd; }},
  };
  for (const auto& one : cases) {
    PlayerRig ui;
    GlobalDatas::Datas().SetCurServerTime(kNow);
    PROTO_ACTIVITY::TACTIVITY event{
        .activity_id = kId, .start_time = kBegin, .end_time = kEnd, .show_start_time = kBegin, .show_end_time = kEnd};
    event.activity_type = PROTO_ACTIVITY::EACTIVITY_SWITCH;
    ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{.activities = {event}});
    // Being listed in the calendar is not enough; the event's own message has to arrive as well.
    EXPECT_FALSE(one.isOpen()) << one.what;
    one.open(ui);
    EXPECT_TRUE(one.isOpen()) << one.what;
    // One second after the end, with no message from the server: the client must close the event
    // by the clock.
    GlobalDatas::Datas().SetCurServerTime(kEnd + 1);
    const bool stays = one.what == std::string_view("supply boxes");
    EXPECT_EQ(one.isOpen(), stays) << one.what << " after the end";
  }
}

TEST(OtherServers, ACapsuleRoundIsOverOnceItsRewardWasTaken) {
  PlayerRig ui;
  // The same round is sent three times with one field changed each time, so each answer of
  // MustClaim can be put down to that field.
  PROTO_GASHAPON::TSM_GASHAPON_INFO round{.StarLevel = 3, .IsEnd = true};
  ui.Receive(round);
  EXPECT_TRUE(CapsuleToyUIManager::Ins().MustClaim());
  round.StarLevel = 0;
  ui.Receive(round);
  EXPECT_TRUE(CapsuleToyUIManager::Ins().MustClaim()) << "all stars are lost, but the claim begins the next round";
  round.IsGetReward = true;
  ui.Receive(round);
  EXPECT_FALSE(CapsuleToyUIManager::Ins().MustClaim());
}

TEST(OtherServers, DrawsForTicketsSaySo) {
  PlayerRig ui;
  ui.Receive(PROTO_SHOP::TSM_SHOP_LOTTERY8{.shop_id = 2008, .lottery_list = {{.shop_id = 2008, .id = 31}}});
  // Nothing was received about the two draws of shop 2002, and draw 31 came without a price. The
  // kind of payment must therefore be known without the server's help, and it differs between
  // draws of one shop: 51 takes tickets, 5 takes currency.
  for (const auto& [shop, draw, type] : {std::tuple(2002u, 51u, PROTO_SHOP::eLotteryType_Item),
                                         {2002u, 5u, PROTO_SHOP::eLotteryType_Currency},
                                         {2008u, 31u, PROTO_SHOP::eLotteryType_Item}}) {
    ShopLotteries::SendToServerShopLotteryRequest(shop, draw);
    const auto request = ui.Sent<PROTO_SHOP::TCM_LOTTERY_REQUEST>();
    ASSERT_TRUE(request);
    EXPECT_EQ(request->lottery_type, std::uint32_t(type)) << draw;
    // Ends this draw before the next one is requested.
    ui.Receive(PROTO_SHOP::TSM_LOTTERY_RESULT{});
  }
}

// Without their summaries nobody would seem to be online, and could be invited.
TEST(OtherServers, SummariesOfFriendsAreAskedFor) {
  PlayerRig ui;
  ui.Receive(PROTO_FRIEND::TSM_FRIEND_LIST{.FriendsList = {{.friendRoleID = "5"}}});
  EXPECT_EQ(FriendDataManager::Ins().GetFriendList().size(), 1u);
  // Nothing but the arrival of the list can have caused this request.
  const auto request = ui.Sent<PROTO_ROLEABSTRACT::TCM_ROLEABSTRACT_REQUEST>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->RoleID, "5");
}

// Their summaries come later, and needn't say more than that they are online.
TEST(OtherServers, TheListOfFriendsSaysWhoFights) {
  PlayerRig ui;
  // A status of 1 is read as waiting and 2 as fighting. Role 7 also fights by this list, but its
  // summary below says that it is offline, and that takes precedence.
  ui.Receive(PROTO_FRIEND::TSM_FRIEND_LIST{.FriendsList = {{.friendRoleID = "5", .fightingStatus = 1},
                                                           {.friendRoleID = "6", .fightingStatus = 2},
                                                           {.friendRoleID = "7", .fightingStatus = 2}}});
  for (const char* role : {"5", "6", "7"}) {
    PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST who{.RoleID = role};
    // The comparison goes through a string_view, because two plain pointers would be compared by
    // their addresses and not by their text.
    who.Abstract.Make() = {.RoleName = "Marta", .online = role != std::string_view("7")};
    ui.Receive(std::move(who));
  }
  const auto state = [](const char* role) { return OtherRoles::Ins().GetOtherRoleInfo(role)->State(); };
  EXPECT_EQ(state("5"), PersonState::Waits);
  EXPECT_EQ(state("6"), PersonState::Fights);
  EXPECT_EQ(state("7"), PersonState::Offline) << "they have lost their connection";
  // Changes the status alone. The summary with its online mark stays valid, so the friend is still
  // there, just not in a battle.
  ui.Receive(PROTO_FRIEND::TSM_FRIEND_FIGHTINFO_UPDATE{.friendRoleID = "6", .fightingStatus = 0});
  EXPECT_EQ(state("6"), PersonState::Here);
}

// After a lost connection only lines that nobody has received are said again.
TEST(OtherServers, DeliveredLinesAreKnownByTheirText) {
  PlayerRig ui;
  GlobalDatas::Datas().Uid = "1";
  // Four lines are on their way now. Three messages and an error follow, after which just one of
  // the four may be left.
  for (const char* line : {"first", "darn", "second", "third"}) DepotStageEvent::SendPrivateChatMsgToServer("2", line);
  ui.sent.clear();
  // The other player happens to write the same text. It isn't the own line coming back, so the own
  // third line remains unconfirmed.
  ui.Receive(PROTO_CHAT::TSM_CHAT_PRIVATE{.SendRoleID = "2", .ReceRoleID = "1", .TextContent = "third"});
  ui.Receive(PROTO_CHAT::TSM_CHAT_PRIVATE{.SendRoleID = "1", .ReceRoleID = "2", .TextContent = "first"});
  // The server has masked a word. The four asterisks must be recognised as the line of four
  // letters, or that line would be said twice.
  ui.Receive(PROTO_CHAT::TSM_CHAT_PRIVATE{.SendRoleID = "1", .ReceRoleID = "2", .TextContent = "****"});
  // The error doesn't say which line it means. The first and the masked one are confirmed, so it
  // is taken for the earliest one left, the second.
  ui.Receive(PROTO_CHAT::TSM_CHAT_ERROR{.Error = 4302});
  ui.sent.clear();
  // Sends again what is still open, as after a lost connection.
  ChatOutbox::Ins().Return();
  ASSERT_EQ(ui.sent.size(), 1u) << "the second one was refused";
  EXPECT_EQ(ui.Sent<PROTO_CHAT::TCM_CHAT_PRIVATE>()->TextContent, "third");
}

TEST(OtherServers, OfTwoCollectionsOfGuildsTheOneThatRunsCounts) {
  PlayerRig ui;
  GlobalDatas::Datas().SetCurServerTime(kNow);
  // Each collection lasts 100 seconds and names its board in cumstom_param.
  const auto collection = [](std::uint32_t board, std::int64_t begin) {
    return PROTO_ACTIVITY::TACTIVITY{.activity_id = board,
                                     .start_time = std::uint32_t(begin),
                                     .end_time = std::uint32_t(begin + 100),
                                     .activity_type = PROTO_ACTIVITY::EACTIVITY_LEGION,
                                     .cumstom_param = board};
  };
  // Board 7 ended 100 seconds ago, while board 8 has 50 left. The first in the list is therefore
  // not the right one.
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{.activities = {collection(7, kNow - 200), collection(8, kNow - 50)}});
  EXPECT_EQ(RankBoards::OfCollection(), 8u);
}

// The activity centre doesn't list it.
TEST(OtherServers, TheWarOfTheCampsNeedsNoDatesForAList) {
  PlayerRig ui;
  GlobalDatas::Datas().SetCurServerTime(kNow);
  // The event has no show dates and is hidden from the tabs; its start and end alone must be
  // enough for the phase.
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{
      .activities = {{.start_time = kNow - 10, .end_time = kNow + 10, .activity_type = 14, .tab_hide = 1}}});
  EXPECT_EQ(CampDatas::PhaseNow(), CampDatas::Phase::Running);
  // The end itself no longer belongs to the event: at kNow + 10 it is already over.
  GlobalDatas::Datas().SetCurServerTime(kNow + 10);
  EXPECT_EQ(CampDatas::PhaseNow(), CampDatas::Phase::None);
}

// The list of guilds may come before the own guild's record.
TEST(OtherServers, TheOwnGuildIsFoundInTheRanking) {
  PlayerRig ui;
  // Nothing but the id of the own guild is known at this point. The place must be found by
  // comparing it with the rows, which gives 2.
  LegionDataMod::Ins().Id = "G3";
  ui.Receive(PROTO_ARMY_FRAME::TSM_RANK_RESULT{.List = {{.Rank = 1, .ID = "G1"}, {.Rank = 2, .ID = "G3", .Level = 4}}});
  EXPECT_EQ(RankBoards::Ins().Of(BoardId::Guilds).ownPlace, 2u);
}

TEST(OtherServers, TheScoreOfTheBoardGameMayComeFirst) {
  PlayerRig ui;
  ui.Receive(PROTO_RICHMAN::TSM_RICHMAN_PROGRESS{.TotalScore = 500});
  // The first information about the event must not reset the 500 points that came before it,
  // although its begin differs from the empty one known until then.
  ui.Receive(PROTO_RICHMAN::TSM_RICHMAN_INFO{.BeginTime = kNow});
  EXPECT_EQ(MonoplyGameManager::Ins().RichmanTotalScore, 500u);
  // Now a begin is known and another one arrives, a day later. That is what marks a new event and
  // sets the score to 0.
  ui.Receive(PROTO_RICHMAN::TSM_RICHMAN_INFO{.BeginTime = kNow + 86400});
  EXPECT_EQ(MonoplyGameManager::Ins().RichmanTotalScore, 0u) << "the next event";
}

// The ranking of a collection names the guilds by itself.
TEST(OtherServers, GuildsOfACollectionHaveTheirNamesAtOnce) {
  PlayerRig ui;
  ui.Receive(PROTO_ARMY_ACTIVITY::TSM_RANK_RESULT{
      .List = {{.Rank = 1, .ID = "G1", .Name = "Iron Wolves", .Member = 7, .MasterID = "5", .DonateIntegral = 90}}});
  // No record of the guild was received, so name and leader can only come from the row of the
  // ranking.
  const auto& about = LegionBasicInfoDataManager::Ins().Follow("G1")->about;
  EXPECT_EQ(about.Name, "Iron Wolves");
  EXPECT_EQ(about.MasterID, "5");
}

}  // namespace other_servers_test
