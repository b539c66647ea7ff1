/*
 * Tests the two task events, the carnival week and the half-month one, together with the New Year
 * presents, from the server's messages to what the screens, red dots and the main carousel show. A
 * message changes the event's shared data, the screens read that data, and clicks are checked by
 * the request that the rig has recorded. Many tests end an event with group_id 0 before they send
 * it again, so that it starts afresh, for instance with replaced tables. Some tests use an
 * EventTasks object of their own instead, to check how successive messages are merged without any
 * screen.
 */
#include "activities/carnival/EventTasksScreen.h"

#include "activities/sign/NewYearSignUILogic.h"
#include "core/state/GlobalDatas.h"
#include "core/util/TimeText.h"
#include "lobby/main/DepotMainUILogic.h"
#include "protocol/PROTO_TASK.h"
#include "state/activities/ActivityDatas.h"
#include "tables/rows_activity.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "ui/language/StringMessageLoc.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace event_screen_test {

using namespace PROTO_TASKCARNIVAL;
using namespace PROTO_TASKHALFMONTH;

constexpr std::uint32_t kNow = 1700000000, kDay = 86400;

// The constructor has already sent both events when a test body starts, so each test begins in the
// middle of them. Receive is separate from it because several tests need the same state once more,
// after they have changed tables, ended an event or moved the clock.
struct EventScreens : testing::Test {
  EventScreens() { Receive(); }
  void Receive() {
    GlobalDatas::Datas().SetCurServerTime(kNow);
    GlobalDatas::Datas().SetMilitaryrank(9);
    // Day 3 agrees with a begin two days ago, and the end four days ahead makes the week seven
    // days long.
    TSM_TASKCARNIVAL_DATA week{.active_value = 90,
                               .cur_day = 3,
                               .begin_time = kNow - 2 * kDay,
                               .expire_time = kNow + 4 * kDay,
                               .group_id = 1,
                               .group_type = 1};
    // Each entry is a task's id, its day and the progress reached. The limits below give 1011 3/3,
    // 1031 1/1, 1032 0/1, 1033 4/10 and 1034 3/3. As 1011 and 1034 are reported as claimed
    // afterwards, 1031 is the one task that can be claimed.
    for (const auto& [id, day, reached] :
         {std::tuple(1011u, 101u, 3u), {1031u, 103u, 1u}, {1032u, 103u, 0u}, {1033u, 103u, 4u}, {1034u, 103u, 3u}})
      week.data_list.push_back({.task_id = id,
                                .day = day,
                                .contion_list = {{.id = 9,
                                                  .max_count = id == 1033                 ? 10u
                                                               : id == 1032 || id == 1031 ? 1u
                                                                                          : 3u,
                                                  .progressval = reached}}});
    ui.Receive(week);
    ui.Receive(TSM_TASKCARNIVAL_REWARD_LIST{.task_list = {1011, 1034}, .group_id = 1});
    // The box at 40 points is open already. With 90 points the one at 80 can be claimed, while the
    // one at 130 is still out of reach.
    ui.Receive(TSM_TASKCARNIVAL_ACTIVE_LIST{.active_list = {1040}, .group_id = 1});
    TSM_TASKHALFMONTH_DATA fortnight{.active_value = 130,
                                     .cur_day = 5,
                                     .begin_time = kNow - 4 * kDay,
                                     .expire_time = kNow + 9 * kDay,
                                     .group_id = 1,
                                     .group_type = 0};
    // This task is complete at 20/20 and isn't claimed, so the half-month event has something
    // waiting.
    fortnight.data_list.push_back(
        {.task_id = 1101, .day = 11, .contion_list = {{.id = 9, .max_count = 20, .progressval = 20}}});
    ui.Receive(fortnight);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 50000);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 300);
  }
  void Open(CarnivalShowType type = CarnivalShowType::E_Trail) {
    UISubsystem::PushUIPlugin<CarnivalUILogic>(nullptr, CarnivalUIParam{CarnivalEnterType::E_Depot, type});
    ui.Step(0.8);
  }
  PlayerRig ui;
};

TEST_F(EventScreens, ClaimTasksBoxesAndOffersOfADay) {
  Open();
  EXPECT_EQ(ui.Text("TaskItem/TaskName"), "Paint vehicles") << "today's tasks, claimable ones first";
  EXPECT_EQ(ui.Text("PointsLabel"), "Points: 90. They open these boxes:");
  ui.Click("TaskItem/GetButton");
  const auto claim = ui.Sent<TCM_TASKCARNIVAL_GETREWARD>();
  ASSERT_TRUE(claim);
  EXPECT_EQ(claim->task_id, 1031u);
  EXPECT_EQ(claim->group_id, 1u);
  // A click only sends the request; the task counts as claimed when the server lists it.
  ui.Receive(TSM_TASKCARNIVAL_REWARD_LIST{.task_list = {1031}, .group_id = 1});
  // A box's share is the stretch of the line from the box before it: from 80 to 130 points, which
  // is 50.
  EXPECT_FLOAT_EQ(ui.Find("Box#3")->Parent()->Get<engine::Place>()->share, 130 - 80) << "at its place on the line";
  ui.Click("Box#2");
  EXPECT_EQ(ui.Sent<TCM_TASKCARNIVAL_GET_ACT_REWARD>()->active_id, 1080u);
  ui.Receive(TSM_TASKCARNIVAL_ACTIVE_LIST{.active_list = {1080}, .group_id = 1});
  ui.Click("TabItem#2");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("Row/Price"), "50");
  ui.Click("Row/BuyButton");
  ui.Step(0.4);
  // Buying asks for confirmation first, so the request is looked for only after this click.
  ui.Click("OKButton");
  ui.Step(0.4);
  EXPECT_EQ(ui.Sent<TCM_TASKCARNIVAL_BUY>()->discount_id, 103u);
  ui.Receive(TSM_TASKCARNIVAL_DISCOUNT_UDPATE{.discount_id = 103, .group_id = 1});
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("Row/Caption"), "Bought");
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(EventScreens, ATabCanHaveTasksAndOffers) {
  // The discountID column says on which tab of the day an offer stands. With 1 it shares the tab
  // with the day's tasks, whereas the other tests have their offers on tab 2.
  constexpr int kTasks = 1;
  // A discount of 5000 halves the price: 100 becomes the 50 that is checked below.
  const TestTables tables({{&StdCarnivalDiscount::kClass,
                            Format("ID Day Discountedheadlines discountID currency Theprice discount item1 number1\n"
                                   "103 103 ID_Event_OfferName {0} 1 100 5000 2021 10\n",
                                   kTasks)}},
                          TestTables::Others::OfTheGame);
  // The fixture has already received this week with the game's tables, so it is ended here and the
  // next Receive builds it from the replaced ones.
  ui.Receive(TSM_TASKCARNIVAL_DATA{.group_id = 0, .group_type = 1});
  ui.Pictures("mixed", [this] {
    Receive();
    Open();
  });
  Receive();
  Open();
  EXPECT_TRUE(ui.Shown("TaskItem/GetButton"));
  EXPECT_EQ(ui.Text("Row/Price"), "50");
}

TEST_F(EventScreens, OffersMayRemindThePlayerAsLongAsTheyHaveTheGold) {
  // Returns whether the offer has a red dot before the player looks at it and whether it still has
  // one afterwards. With reddot 0 looking is enough to remove it; with 1 it stays while the player
  // can pay the price, here 50.
  const auto dots = [&](int reminds, std::uint32_t gold) {
    const TestTables tables({{&StdCarnivalDiscount::kClass,
                              Format("ID Day Discountedheadlines discountID currency Theprice discount reddot\n"
                                     "103 103 ID_Event_OfferName 2 1 100 5000 {0}\n",
                                     reminds)}},
                            TestTables::Others::OfTheGame);
    // Ending the week also lets the next call begin with an unseen offer: dots(1, 49) expects true
    // first, although dots(0, 50) has looked at the same one.
    ui.Receive(TSM_TASKCARNIVAL_DATA{.group_id = 0, .group_type = 1});
    Receive();
    // This has to follow Receive, which sets the gold to 300, and it replaces that amount. If it
    // were added, 349 gold would be enough and the case with 49 would keep its dot.
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, gold);
    EventTasks& week = CarnivalDataManager::Ins().training;
    const bool unseen = week.OfferWaits(103, 2);
    week.LookAt(103, 2);
    return std::pair(unseen, week.OfferWaits(103, 2));
  };
  EXPECT_EQ(dots(0, 50), std::pair(true, false));
  EXPECT_EQ(dots(1, 49), std::pair(true, false));
  EXPECT_EQ(dots(1, 50), std::pair(true, true));
}

TEST_F(EventScreens, CloseWhenTheirEventEnds) {
  // The depot lies beneath, so there is a screen to come back to when the event's own screen
  // closes itself.
  UISubsystem::PushUIPlugin<DepotMainUILogic>();
  ui.Step(0.5);
  UISubsystem::PushUIPlugin<HalfMonthUILogic>();
  ui.Step(0.8);
  EXPECT_TRUE(HalfMonthDataManager::Ins().events.Waits());
  ui.Receive(TSM_TASKHALFMONTH_DATA{.group_id = 0, .group_type = 0});
  ui.Step(0.8);
  EXPECT_TRUE(UISubsystem::IsTop<DepotMainUILogic>());
  EXPECT_FALSE(HalfMonthDataManager::Ins().events.Waits());
  // This message has no active_value, so the 130 points of the ended event would show up here if
  // they had been kept.
  ui.Receive(TSM_TASKHALFMONTH_DATA{.cur_day = 1, .begin_time = kNow, .group_id = 1, .group_type = 0});
  EXPECT_EQ(HalfMonthDataManager::Ins().events.points, 0) << "a new event starts without points";
}

TEST_F(EventScreens, CountDownInTheCarouselWithoutACalendar) {
  // The fixture sends no TSM_ACTIVITY_LIST, so both ends must come from the expire_time of the
  // events' own messages, four and nine days ahead.
  for (const auto& [page, days] : {std::pair("Active7DayButton", 4), {"HalfMonthButton", 9}})
    EXPECT_EQ(MainEntrances::Ins().Find(page)->ends(), kNow + days * kDay) << page;
}

TEST_F(EventScreens, KeepTheirPointsWhenTheirBeginIsKnownLater) {
  constexpr int kPaid = PROTO_TASKCOND::ETaskCondType_Total_Recharge;
  EventTasks event(EventTasks::kCarnival);
  TSM_TASKCARNIVAL_DATA data{.active_value = 90, .cur_day = 3, .group_id = 1, .group_type = 1};
  data.data_list = {{.task_id = 1031, .contion_list = {{.id = kPaid, .max_count = 1000, .progressval = 250}}}};
  event.Receive(data);
  event.ReceiveOpened({1040});
  // The same group now has a begin but carries neither points nor tasks. Learning the begin
  // mustn't be taken for a new event, and what the message leaves out must keep its value: the 90
  // points, the opened box and the progress of task 1031.
  event.Receive(TSM_TASKCARNIVAL_DATA{.begin_time = kNow, .group_id = 1, .group_type = 1});
  EXPECT_EQ(event.begin, kNow);
  EXPECT_EQ(event.points, 90);
  EXPECT_TRUE(event.Boxes().at(0).claimed);
  const auto tasks = event.TasksOf(103, 1);
  const auto paid = std::ranges::find(tasks, 1031u, &TaskData::id);
  ASSERT_NE(paid, tasks.end());
  // This condition counts in hundredths, so 250 of 1000 is shown as 2.5 of 10.
  EXPECT_EQ(ProgressText(*paid), "2.5/10");
}

TEST_F(EventScreens, TasksWithSeveralConditionsShowTheirSum) {
  constexpr int kPaid = PROTO_TASKCOND::ETaskCondType_Total_Recharge, kBattles = 9;
  EventTasks event(EventTasks::kCarnival);
  TSM_TASKCARNIVAL_DATA data{.cur_day = 3, .group_id = 1, .group_type = 1};
  data.data_list = {{.task_id = 1031,
                     .contion_list = {{.id = kPaid, .max_count = 1000, .progressval = 250},
                                      {.id = kBattles, .max_count = 5, .progressval = 3}}}};
  event.Receive(data);
  const auto tasks = event.TasksOf(103, 1);
  const auto both = std::ranges::find(tasks, 1031u, &TaskData::id);
  ASSERT_NE(both, tasks.end());
  // The paid part is divided by 100 before it is added: 250 / 100 + 3 = 5.5 and 1000 / 100 + 5 =
  // 15. Adding the raw numbers would give 253/1005.
  EXPECT_EQ(ProgressText(*both), "5.5/15");
}

TEST_F(EventScreens, BeginAnewOnlyAfterTheirEnd) {
  EventTasks event(EventTasks::kCarnival);
  // Sends a week of seven days from the given begin. A begin that lies before the known end
  // belongs to the same event, as with kNow + 1 day against an end at kNow + 7 days. A begin 30
  // days later lies behind that end, so the opened boxes are forgotten.
  const auto receive = [&event](std::uint32_t begin) {
    event.Receive(
        TSM_TASKCARNIVAL_DATA{.begin_time = begin, .expire_time = begin + 7 * kDay, .group_id = 1, .group_type = 1});
  };
  receive(kNow);
  event.ReceiveOpened({1040});
  receive(kNow + kDay);
  EXPECT_TRUE(event.Boxes().at(0).claimed) << "another server may send the present day's begin";
  receive(kNow + 30 * kDay);
  EXPECT_FALSE(event.Boxes().at(0).claimed);
}

// The main screen's carousel shows each event for a few seconds only: the bubble must be there then.
TEST_F(EventScreens, TellOfTheirGreatDayWheneverTheCarouselTurnsToThem) {
  UISubsystem::PushUIPlugin<DepotMainUILogic>();
  ui.Step(0.5);
  // Looks four times, five seconds apart: a bubble that appears only once would pass the first
  // turn and fail a later one.
  for (int turn = 0; turn < 4; ++turn) {
    ui.Step(5);
    EXPECT_TRUE(ui.Shown("Active7DayButton/BubbleTip")) << turn;
  }
  EXPECT_EQ(ui.Text("Active7DayButton/BubbleTipLabel"), "Day 7: Otto Lang");
}

// The button on the welcome screen leads to the week's screen. When that week ends, its screen
// closes and the half-month screen must be on top, so the welcome mustn't be left between the two.
TEST_F(EventScreens, NobodyIsWelcomedBackToAWeekThatHasEnded) {
  ui.Receive(TSM_TASKCARNIVAL_DATA{
      .cur_day = 1, .begin_time = kNow, .expire_time = kNow + kDay, .group_id = 4, .group_type = 3});
  UISubsystem::PushUIPlugin<HalfMonthUILogic>();
  ui.Step(0.8);
  UISubsystem::PushUIPlugin<VeteransUILogic>();
  ui.Step(0.8);
  ui.Click("GoButton");
  ui.Step(0.8);
  EXPECT_TRUE(UISubsystem::IsTop<CarnivalUILogic>());
  // The end has to name the same group_type 3 as the begin, because the fixture's own week of type
  // 1 is still running.
  ui.Receive(TSM_TASKCARNIVAL_DATA{.group_id = 0, .group_type = 3});
  ui.Step(0.8);
  EXPECT_TRUE(UISubsystem::IsTop<HalfMonthUILogic>());
}

TEST_F(EventScreens, WelcomePlayersOnce) {
  ui.Receive(TSM_TASKCARNIVAL_DATA{
      .cur_day = 1, .begin_time = kNow, .expire_time = kNow + kDay, .group_id = 4, .group_type = 3});
  UISubsystem::PushUIPlugin<HalfMonthUILogic>();
  ui.Step(0.8);
  // Closing the week must lead past the welcome to the screen beneath. The second turn makes sure
  // that the welcome can still be opened on purpose after that.
  for (int turn = 0; turn < 2; ++turn) {
    UISubsystem::PushUIPlugin<VeteransUILogic>();
    ui.Step(0.8);
    EXPECT_TRUE(UISubsystem::IsTop<VeteransUILogic>()) << turn;
    ui.Click("GoButton");
    ui.Step(0.8);
    UISubsystem::CloseUI(UISubsystem::GetTopUI());
    ui.Step(0.8);
    EXPECT_TRUE(UISubsystem::IsTop<HalfMonthUILogic>()) << turn;
  }
}

TEST_F(EventScreens, TellWhenALockedWeekOpens) {
  UISubsystem::PushUIPlugin<HalfMonthUILogic>();
  ui.Step(0.8);
  ui.Click("DayItem#2");
  ui.Step(0.4);
  // The event began four days ago and its second week opens seven days after the begin, which is
  // three days from now.
  EXPECT_EQ(ui.Text("TaskItem/GetButtonLabel"), "From " + GameUtil::DateText(kNow + 3 * kDay));
}

TEST_F(EventScreens, ExplainTasksWhoseNameLeavesSomethingOpen) {
  const std::vector<TaskData> tasks = HalfMonthDataManager::Ins().events.TasksOf(11, 11);
  const auto flags = std::ranges::find(tasks, "Take flags", &TaskData::name);
  ASSERT_NE(flags, tasks.end());
  EXPECT_EQ(flags->text, "Some normal battles have flags");
  // The first task's name says enough, so its text stays empty and there is no explanation to
  // show.
  EXPECT_EQ(tasks.front().text, "");
}

TEST_F(EventScreens, ReadFortnightsOfOtherTables) {
  // These tables differ from the game's in what they leave empty or zero: week 12 has day 0, and
  // the box 2090 has Mark 1 although the event is of group 1. A box's points are read from the end
  // of its ID, so 2090 needs 90.
  const TestTables tables(
      {{&StdHalfMonthGroup::kClass, "ID TitleType TitleName\n1 2 back\n"},
       {&StdHalfMonth::kClass, "ID day Name GroupID\n11 1 ID_HalfMonth_Week1 1\n12 0 ID_HalfMonth_Week2 1\n"},
       {&StdHalfMonthTask::kClass,
        "ID HalfMonth ConditionP1 Name describe GroupID\n1 11 5276 ID_Task ID_Event_NotYet 1\n"},
       {&StdHalfMonthValue::kClass, "ID Reward1 RewardNum1 Mark\n40 2002 5 0\n2090 2002 9 1\n"}},
      TestTables::Others::OfTheGame);
  ui.Receive(TSM_TASKHALFMONTH_DATA{.group_id = 0, .group_type = 0});
  Receive();
  const EventTasks& events = HalfMonthDataManager::Ins().events;
  const std::vector<TaskData> tasks = events.TasksOf(11, 11);
  ASSERT_EQ(tasks.size(), 1u);
  EXPECT_EQ(tasks[0].name, L("ID_Task"));
  EXPECT_EQ(tasks[0].text, L("ID_Event_NotYet"));
  // The event is at day 5, so a plain comparison with day 0 would open this week at once.
  EXPECT_FALSE(events.IsReached(12)) << "a week without a day stays closed";
  ASSERT_EQ(events.Boxes().size(), 2u) << "all groups have the same main prize";
  EXPECT_EQ(events.Boxes()[1].needs, 90);
  UISubsystem::PushUIPlugin<HalfMonthUILogic>();
  ui.Step(0.8);
  EXPECT_TRUE(ui.Shown("TitlePicture"));
}

TEST_F(EventScreens, PresentsComeWithTheEventThatTheirTableNames) {
  const TestTables tables({{&StdTaskNewYear::kClass, "ID ActivityID TaskName\n1 3000 ID_NewYear_Day1\n"}},
                          TestTables::Others::OfTheGame);
  // The event may be shown since ten seconds ago but starts only in ten seconds, so the entrance
  // must go by the show times.
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{.activities = {{.activity_id = 3000,
                                                               .start_time = kNow + 10,
                                                               .end_time = kNow + kDay,
                                                               .show_start_time = kNow - 10,
                                                               .show_end_time = kNow + kDay,
                                                               .tab_hide = 1}}});
  // The entrance's shown is a function that is evaluated at each call, so the same reference gives
  // a new answer after the next message.
  const auto& isShown = MainEntrances::Ins().Find("NewYearSignButton")->shown;
  EXPECT_FALSE(isShown()) << "there is nothing to see yet";
  ui.Receive(PROTO_TASK::TSM_TASKNEWYEAR_LIST{.task = {{.taskstdid = 1, .status = 0}}});
  EXPECT_TRUE(isShown());
}

TEST_F(EventScreens, GivePresentsAtNewYear) {
  // Sends all seven presents and the event's calendar entry. Status 2 is claimed, 1 can be claimed
  // and 0 isn't available yet, so receive(2) leaves present 2 as the one to claim.
  const auto receive = [&](std::uint32_t first) {
    ui.Receive(PROTO_TASK::TSM_TASKNEWYEAR_LIST{.task = {{.taskstdid = 1, .status = first},
                                                         {.taskstdid = 2, .status = 1},
                                                         {.taskstdid = 3, .status = 0},
                                                         {.taskstdid = 4, .status = 0},
                                                         {.taskstdid = 5, .status = 0},
                                                         {.taskstdid = 6, .status = 0},
                                                         {.taskstdid = 7, .status = 0}}});
    ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{
        .activities = {{.activity_id = 2501, .start_time = kNow - 10, .end_time = kNow + 9 * kDay, .tab_hide = 1}}});
  };
  const auto& red = MainEntrances::Ins().Find("NewYearSignButton")->red;
  receive(2);
  UISubsystem::PushUIPlugin<NewYearSignUILogic>();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("TitleLab"), "A candle") << "the claimable present is shown first";
  ui.Click("GetButton");
  EXPECT_EQ(ui.Sent<PROTO_TASK::TCM_TASKNEWYEAR_GETREWARD>()->taskstdid, 2u);
  // Changes one present as the server would and returns the title of the one that is selected
  // afterwards.
  const auto becomes = [&](std::uint32_t present, std::uint32_t status) {
    ui.Receive(PROTO_TASK::TSM_TASKNEWYEAR_UPDATE{.task = PROTO_TASK::stTask{.taskstdid = present, .status = status}});
    ui.Step(0.2);
    return ui.Text("TitleLab");
  };
  EXPECT_EQ(becomes(2, 2), "A candle") << "no other one can be claimed";
  EXPECT_EQ(becomes(3, 1), "A star") << "the next day's";
  EXPECT_TRUE(red());
  // On this smaller screen the seven presents don't fit into the row, so its end is out of sight
  // until it scrolls.
  engine::Module<engine::Screen>() = {1000, 750};
  ui.Step(0.1);
  const auto row = ui.Find("BtnItemScrollView")->Get<engine::ScrollView>();
  EXPECT_FALSE(row->ShowsEnd());
  // Present 3 is claimed first, so that 7 is the only one left to claim and the selection moves to
  // the end of the row.
  becomes(3, 2);
  becomes(7, 1);
  ui.Step(1);
  EXPECT_TRUE(row->ShowsEnd()) << "the selected present comes into sight";
  // This is exactly the event's end_time, which already counts as over: present 7 still has status
  // 1 but no longer causes a red dot.
  GlobalDatas::Datas().SetCurServerTime(kNow + 9 * kDay);
  EXPECT_FALSE(red()) << "what is left can't be claimed any more";
  UISubsystem::ClearAllUI();
  ui.Pictures("newyear", [&] {
    // The clock still stands at the event's end here, and Receive puts it back to kNow before the
    // pictures are taken.
    Receive();
    receive(2);
    UISubsystem::PushUIPlugin<NewYearSignUILogic>();
  });
}

}  // namespace event_screen_test
