/*
 * Tests the medal exchange: trading medals for goods, giving them to friends, accepting gifts and
 * claiming tasks. The fixture feeds the client a complete starting state as server messages, and a
 * test then sends further messages or uses the screens. Results are read from
 * MedalExchangeDataManager, from widgets, or from the request that the client sent. Times are
 * offsets from one fixed clock, so that limits and the age of gifts can be worked out by hand.
 */
#include "activities/medals/MedalExchangeRecordUI.h"
#include "activities/medals/MedalExchangeUILogic.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_ROLEABSTRACT.h"
#include "rules/activities/TaskStatus.h"
#include "state/activities/ActivityDatas.h"
#include "state/activities/medals/MedalExchangeDataManager.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

// Needed only to name the screen in PushUIPlugin. It is declared outside the namespace below, as
// inside it would be a different class.
class StorageUILogic;

namespace medal_exchange_test {

using namespace PROTO_ACTIVITY;
using namespace PROTO_FRIEND;

// googletest makes a new fixture for each test, so the state built in the constructor is where
// each of them begins.
struct MedalExchange : testing::Test {
  static constexpr std::uint32_t kNow = 1'935'000'000;
  PlayerRig ui;
  MedalExchange() {
    GlobalDatas::Datas().Uid = "1";
    GlobalDatas::Datas().SetMilitaryrank(12);
    GlobalDatas::Datas().SetCurServerTime(kNow);
    // Nine each of three medals. 3003 is left out, and with it part of the full set that the first
    // exchange asks for.
    for (const std::uint32_t medal : {3001u, 3002u, 3004u}) ui.Have(medal, 9);
    TSM_ACTIVITY_LIST events;
    // The event of type 15 holds the exchange and the one of type 16 the tasks. They end at kNow +
    // 200'000 but are shown until kNow + 300'000, which leaves a span where an event is over and
    // still visible.
    for (const auto& [id, name] : {std::pair(2205u, "ID_MedalExchange_Title"),
                                   {2208u, "ID_MedalExchangeExchange"},
                                   {2209u, "ID_MedalExchangeReward"}})
      events.activities.push_back({.activity_id = id,
                                   .start_time = kNow - 1000,
                                   .end_time = kNow + 200'000,
                                   .show_start_time = kNow - 1000,
                                   .show_end_time = kNow + 300'000,
                                   .activity_name = name,
                                   .description = std::string(name) + "Text",
                                   .activity_type = id == 2208   ? 15u
                                                    : id == 2209 ? 16u
                                                                 : 0u,
                                   .tab_hide = 1});
    ui.Receive(std::move(events));
    TSM_ACTIVITY_EXCHANGE goods;
    // The full set: one each of the seven medals 3001 to 3007 buys four kinds of goods, at most
    // three times.
    TACTIVITY_EXCHANGE set{.activity_id = 2208, .exchange_id = 1801, .max_count = 3};
    for (std::uint32_t i = 0; i < 7; ++i) set.befor_item_list.push_back({.item_id = 3001 + i, .count = 1});
    set.after_item_list = {{.item_id = 2002, .count = 9000},
                           {.item_id = 1002, .count = 2},
                           {.item_id = 1003, .count = 1},
                           {.item_id = 2001, .count = 10}};
    goods.exchange_list.push_back(set);
    // Four trades upwards: three of a medal for one of the next, from 3 × 3001 for one 3002 to 3 ×
    // 3004 for one 3005.
    for (std::uint32_t i = 0; i < 4; ++i)
      goods.exchange_list.push_back({.activity_id = 2208,
                                     .exchange_id = 1806 + i,
                                     .befor_item_list = {{.item_id = 3001 + i, .count = 3}},

                                     .after_item_list = {{.item_id = 3002 + i, .count = 1}}});
    ui.Receive(std::move(goods));

    TSM_FRIEND_LIST friends;
    // Friends have the ids 2 to 6, as the player is 1; `i - 2` picks the name. The names include a
    // long one and a Chinese one, and the last friend is at level 3 while the others are at 12.
    for (std::uint32_t i = 2; i < 7; ++i) {
      PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST who{.RoleID = std::to_string(i)};
      constexpr const char* kNames[] = {"GreyFinch", "Okafor", "Lindqvist", "HammerAmber99x", "铁狐狸"};
      who.Abstract.Make() = {.RoleName = kNames[i - 2], .Level = i == 6 ? 3u : 12u, .honor3 = 5, .honor6 = 12};
      ui.Receive(std::move(who));
      friends.FriendsList.push_back({.friendRoleID = std::to_string(i)});
    }
    ui.Receive(std::move(friends));
    // Two of the 10 medals for today are given already, so 8 are left.
    ui.Receive(
        TSM_FRIEND_SENDHONOR_LIST{.honors = {Gift("2", 3001, 2, kNow - 900)}, .MaxSendCount = 10, .SendCount = 2});
    // Friend 3 has two gifts of medal 3003 waiting, 7 medals in all. The newer one is listed
    // first, so accepting them in list order would be noticed.
    ui.Receive(TSM_FRIEND_RECEHONOR_LIST{.honors = {Gift("3", 3003, 3, kNow - 100), Gift("3", 3003, 4, kNow - 150)},
                                         .MaxReceCount = 10,
                                         .ReceCount = 1});
    ui.Receive(TSM_FRIEND_GETHONOR_LIST{.honors = {Gift("4", 3006, 1, kNow - 1500)}});
  }
  // ReceFlag isn't set here; a test that needs an accepted gift sets it to 1 itself.
  static HonorList Gift(const char* role, std::uint32_t medal, std::uint32_t count, std::uint32_t time) {
    return {.RoleId = role, .HonorId = medal, .HonorValue = count, .SendTime = time};
  }
  // Begins with no screens, so it can be called repeatedly in a test. `tab` is the name of the
  // button to click; without it the screen stays on the tab it opens with.
  void Open(const char* tab = nullptr) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<MedalExchangeUILogic>();
    ui.Step(0.4);
    if (tab) ui.Click(tab);
    ui.Step(0.2);
  }
};

TEST_F(MedalExchange, TheOldestGiftsAreAcceptedFirst) {
  // Counts go by medal, so the third one is 3003. Five are taken as the whole older gift of 4 and
  // 1 of the newer gift of 3.
  MedalExchangeDataManager::Ins().ReceiveMedal("3", {0, 0, 5});
  const auto request = ui.Sent<TCM_FRIEND_RECE_HONOR>();
  ASSERT_EQ(request->honors.size(), 2u);
  EXPECT_EQ(request->honors[0].SendTime, kNow - 150);
  EXPECT_EQ(request->honors[0].HonorValue, 4u);
  EXPECT_EQ(request->honors[1].HonorValue, 1u);
  // The answer repeats the request, and the day's count goes from 1 to 6. Of the 7 medals 2 still
  // wait.
  ui.Receive(TSM_FRIEND_RECE_HONOR{.honors = request->honors, .ReceCount = 6});
  EXPECT_EQ(MedalExchangeDataManager::Ins().WaitingFrom("3")[2], 2u);
}

TEST_F(MedalExchange, AcceptedGiftsDontWaitAndADayMayHaveNoLimit) {
  // This is the only waiting list entry of friend 4, and its flag says it was accepted, so nothing
  // may be left to receive from them.
  HonorList accepted = Gift("4", 3002, 5, kNow - 200);
  accepted.ReceFlag = 1;
  ui.Receive(TSM_FRIEND_RECEHONOR_LIST{.honors = {accepted, Gift("3", 3002, 2, kNow - 100)}});
  // 50 are given and no maximum is named, which has to mean no limit. So the 9 typed below, as
  // many as the player owns, are sent in full.
  ui.Receive(TSM_FRIEND_SENDHONOR_LIST{.SendCount = 50});
  const auto& medals = MedalExchangeDataManager::Ins();
  EXPECT_FALSE(medals.CanReceive("4"));
  EXPECT_TRUE(medals.CanReceive("3"));
  EXPECT_TRUE(medals.CanGive());
  Open("GiveTab");
  ui.Click("FriendItem/SendButton");
  ui.Step(0.4);
  ui.Type("SelectItem/Input", "9");
  ui.Click("ConfirmButton");
  const auto given = ui.Sent<TCM_FRIEND_SEND_HONOR>();
  ASSERT_TRUE(given);
  EXPECT_EQ(given->honors[0].HonorValue, 9u);
}

TEST_F(MedalExchange, TheServerSaysWhenGiftsEnd) {
  const auto& medals = MedalExchangeDataManager::Ins();
  // Between the end at 200'000 and the end of showing at 300'000. Without a time from the server
  // gifts go on here; `until` then stops both giving and receiving.
  GlobalDatas::Datas().SetCurServerTime(kNow + 250'000);
  EXPECT_TRUE(medals.CanGive() && medals.CanReceive("3")) << "others take them as long as the event is shown";
  ui.Receive(TSM_FRIEND_SENDHONOR_LIST{.MaxSendCount = 10, .until = kNow + 200'000});
  EXPECT_FALSE(medals.CanGive() || medals.CanReceive("3"));
  Open("GiveTab");
  EXPECT_EQ(ui.Text("CanSendCountContent"), "Closed");
}

TEST_F(MedalExchange, OnlyGiftsOfFriendsHaveARedDot) {
  EXPECT_TRUE(MedalExchangeDataManager::Ins().ShowGiveRed());
  // Friend 3 is the one whose gifts wait. Removing the friend must be enough to clear the dot,
  // without a new list of gifts.
  ui.Receive(TSM_FRIEND_DEL{.FriendID = "3"});
  EXPECT_FALSE(MedalExchangeDataManager::Ins().ShowGiveRed()) << "the list doesn't have them any more";
}

TEST_F(MedalExchange, AFullBoxAmongTheTasksHasARedDot) {
  EXPECT_FALSE(MedalExchangeDataManager::ShowTaskRed());
  // The task belongs to 2209, the event of type 16. Before this message there are no tasks, hence
  // no dot.
  ui.Receive(
      TSM_ACTIVITY_TASK{.task_list = {{.activity_id = 2209, .task_id = 1819, .status = kTaskWaits, .show_box = 1}}});
  EXPECT_TRUE(MedalExchangeDataManager::ShowTaskRed());
}

TEST_F(MedalExchange, NoMoreAreGivenThanTheDayAllows) {
  Open("GiveTab");
  ui.Click("FriendItem/SendButton");
  ui.Step(0.4);
  ui.Click("ConfirmButton");
  EXPECT_FALSE(ui.Sent<TCM_FRIEND_SEND_HONOR>()) << "no medals are selected";
  // 6 and 7 are asked for, but 8 are left today: the first medal keeps its 6 and the second is cut
  // to 2. The earlier click, with nothing selected, must not send anything.
  ui.Type("SelectItem/Input", "6");
  ui.Type("SelectItem#2/Input", "7");
  ui.Click("ConfirmButton");
  const auto request = ui.Sent<TCM_FRIEND_SEND_HONOR>();
  ASSERT_EQ(request->honors.size(), 2u);
  EXPECT_EQ(request->honors[0].HonorValue, 6u);
  EXPECT_EQ(request->honors[1].HonorValue, 2u) << "two of them were given before";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(MedalExchange, TheChoiceStaysWhileAnotherScreenCoversIt) {
  Open("GiveTab");
  ui.Click("FriendItem/SendButton");
  ui.Step(0.4);
  ui.Type("SelectItem/Input", "6");
  // Two messages arrive while a choice of 6 is open: the day's count returns to 0, and the stock
  // falls from 9 to 7. Both labels must follow at once, while the 6, still within both limits,
  // stays.
  ui.Receive(TSM_FRIEND_SENDHONOR_LIST{.MaxSendCount = 10});
  EXPECT_EQ(ui.Text("Surplus"), "10 more today") << "a new day has begun";
  ui.Have(3001, 7);
  EXPECT_EQ(ui.Text("SelectItem/ItemName"), "Copper medal (7)") << "a late answer to the last gift";
  UISubsystem::PushUIPlugin<StorageUILogic>();
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("ConfirmButton"));
  // Back from the covering screen, nothing is typed again: the 6 in the request can only be the
  // earlier choice.
  UISubsystem::PopUIPlugin();
  ui.Step(0.5);
  ui.Click("ConfirmButton");
  const auto request = ui.Sent<TCM_FRIEND_SEND_HONOR>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->honors.at(0).HonorValue, 6u);
}

TEST_F(MedalExchange, TasksEndADayBeforeTheExchange) {
  // The new list has only the exchange, still open for 1000 s. The event of the tasks is no longer
  // in it, so its tab must say so and hide the box and the time.
  ui.Receive(TSM_ACTIVITY_LIST{.activities = {{.activity_id = 2208,
                                               .end_time = kNow + 1000,
                                               .show_end_time = kNow + 1000,
                                               .activity_type = 15,
                                               .tab_hide = 1}}});
  Open("RewardTab");
  EXPECT_EQ(ui.Text("TaskPart/Title"), "Closed");
  EXPECT_FALSE(ui.Shown("TaskPart/BoxParent"));
  EXPECT_FALSE(ui.Shown("TaskPart/ActivityTime"));
}

TEST_F(MedalExchange, AChangedBalanceLeavesTheListWhereItIs) {
  Open();
  const auto view = ui.Find("ExchangePart/View")->Get<engine::ScrollView>();
  // If the goods fitted the view, there would be nothing to scroll and the last check would mean
  // nothing.
  ASSERT_GT(view->LargestOffset().y, 0);
  view->SetOffset(view->LargestOffset());
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 900);
  ui.Step(0.3);
  // A list built anew from its top would be at 0.
  EXPECT_GT(view->Offset().y, 0);
}

TEST_F(MedalExchange, AnOperatorCanHaveSeveralEventsOfAKind) {
  // A list from the server replaces the one before, so the current events are copied and the new
  // one is added to them.
  TSM_ACTIVITY_LIST events{.activities = ActivityDatas::Ins().activityList};
  events.activities.push_back({.activity_id = 2210,
                               .start_time = kNow - 1000,
                               .end_time = kNow + 200'000,
                               .activity_name = "ID_Fund",
                               .activity_type = 16,
                               .tab_hide = 1});
  ui.Receive(std::move(events));
  // Only the second event of type 16 has a task, so the dot and the request for 77 show that the
  // client looks beyond the first.
  ui.Receive(TSM_ACTIVITY_TASK{.task_list = {{.activity_id = 2210, .task_id = 77, .status = kTaskWaits}}});
  EXPECT_TRUE(MedalExchangeDataManager::ShowTaskRed());
  Open("RewardTab");
  ui.Click("Events/CommonTabItem#2");
  ui.Step(0.4);
  ui.Click("TaskPart/GetButton");
  const auto request = ui.Sent<TCM_ACTIVITY_TASK_GETREWARD>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->taskstdid, 77u);

  TSM_ACTIVITY_LIST next{.activities = ActivityDatas::Ins().activityList};
  // Takes the event away while its tab is selected; the screen has to go back to the tasks of
  // 2209.
  std::erase_if(next.activities, [](const TACTIVITY& one) { return one.activity_id == 2210; });
  ui.Receive(std::move(next));
  ui.Step(0.2);
  EXPECT_EQ(ui.Text("TaskPart/Title"), L("ID_MedalExchangeReward")) << "not the one that is gone";
}

TEST_F(MedalExchange, LookGood) {
  // The function opens the screen itself, so no picture depends on what the one before left open.
  ui.Pictures("medals", [&] { Open(); });
  ui.Pictures("medals_give", [&] { Open("GiveTab"); });
  ui.Pictures("medals_select", [&] {
    Open("GiveTab");
    ui.Click("FriendItem/SendButton");
  });
  ui.Pictures("medals_record", [&] { UISubsystem::PushUIPlugin<MedalExchangeRecordUI>(); });
}

}  // namespace medal_exchange_test
