/*
 * Checks the two passes, battle and career: which rewards and tasks can be claimed, what is for
 * sale, and what their screens keep when the player leaves and returns. The fixture sends a
 * starting state for both passes. Most tests then change the shared message, send it again and
 * read the result from a BattlePassManager or from a pushed screen; a change to the message has no
 * effect until it is received. The activity_id in a message decides which season's levels apply.
 */
#include "state/activities/pass/BattlePassManager.h"

#include "activities/pass/BattlePassAdUILogic.h"
#include "activities/pass/BattlePassHelpUILogic.h"
#include "activities/pass/BattlePassMainUILogic.h"
#include "activities/pass/BattlePassTaskUILogic.h"
#include "activities/pass/BuyBattlePassUILogic.h"
#include "core/util/TimeText.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_CAREER.h"
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_TASK_BATTLEPASS.h"
#include "protocol/PROTO_TITLE.h"
#include "state/garage/items/SecondOne.h"
#include "state/lobby/GuideDatas.h"
#include "tables/rows_item.h"
#include "tables/rows_task.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace pass_screen_test {

namespace Pass = PROTO_BATTLEPASS;

// Noon in UTC, which matters where a test derives a midnight or a date from it.
constexpr std::int64_t kNow = 1777636800, kDay = 86400;  // the first of May

// A player at level 12 of the battle pass and level 2 of the career pass, both without the honour
// track. Both seasons begin now and last 28 days, and levels and honour stay on sale for two days
// more.
struct PassScreens : testing::Test {
  // message and ui are declared below but initialised before this body, so the message is complete
  // when it is sent. Rank and clock are set first, so the messages meet the final values.
  PassScreens() {
    GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
    GlobalDatas::Datas().SetMilitaryrank(12);
    GlobalDatas::Datas().SetCurServerTime(kNow);
    ui.Receive(message);
    ui.Receive(PROTO_TASK_BATTLEPASS::TSM_TASK_BATTLEPASS{.level = 2,
                                                          .begin_time = kNow,
                                                          .end_time = kNow + 28 * kDay,
                                                          .buy_end_time = kNow + 30 * kDay,
                                                          .activity_id = 11});
    ui.Receive(Pass::TSM_TASK_LIST{
        .task = {Task(1, 1, 5131, 3), Task(2, 0, 5132, 0), Task(2011, 1, 5141, 20), Task(2021, 0, 5147, 3)},
        .cur_week = 2,
        .online_time = 25});
  }
  // Makes a task with a single condition. Status 1 means finished and not yet claimed, 0 means
  // still open.
  static Pass::stTask Task(std::uint32_t id, std::uint32_t status, std::uint32_t condition, std::uint32_t reached) {
    return {.taskstdid = id, .status = status, .progress = {{.conditionid = condition, .progressval = reached}}};
  }
  BattlePassManager& Datas() { return BattlePassManager::Of(PassKind::Battle); }

  PlayerRig ui;
  // Rewards 1101 to 1110 are the ones already claimed, which at level 12 leaves 1111 and 1112. Of
  // the offer with stdID 3, two have been bought.
  Pass::TSM_BATTLEPASS message{.level = 12,
                               .exp = 60,
                               .reward_list = {1101, 1102, 1103, 1104, 1105, 1106, 1107, 1108, 1109, 1110},
                               .buy_list = {{.stdID = 3, .count = 2}},
                               .begin_time = kNow,
                               .end_time = kNow + 28 * kDay,
                               .buy_end_time = kNow + 30 * kDay,
                               .cumtom_param_list = {"Northern lights", "May"},
                               .activity_id = 1};
};

TEST_F(PassScreens, ListClaimableAndFutureRewards) {
  EXPECT_EQ(Datas().GetCanRewardListID(), (std::vector<std::uint32_t>{1111, 1112}));
  EXPECT_EQ(Datas().GetCurExpAndNextExp(), "60/100");
  // The first argument counts levels beyond the present one: 2 asks for what levels 13 and 14
  // bring. With 0 the free track has nothing to add.
  EXPECT_EQ(Datas().GetLevRewardList(2, false), (Items{{2002, 6150}, {2013, 40}, {1001, 5}}));
  EXPECT_EQ(Datas().GetLevRewardList(0, false), Items()) << "no more rewards for the current level";
  EXPECT_FALSE(Datas().GetLevRewardList(0, true).empty()) << "the honour track adds rewards for reached levels";
  message.honor_unlock = 1;
  message.level = 30;
  ui.Receive(message);
  // At level 30 the free track has 30 rewards less the 10 claimed, and the honour track adds 30 of
  // its own.
  EXPECT_EQ(Datas().GetCanRewardListID().size(), 20u + 30u);
  EXPECT_EQ(Datas().GetCurExpAndNextExp(), "MAX");
  // The level stays at 30 while the season changes to one with 20 levels, so the maximum must come
  // from the new season and not from the player's level.
  message.activity_id = 11;
  ui.Receive(message);
  EXPECT_EQ(Datas().MaxBattlePassLevel(), 20u) << "a season may have fewer levels than the previous one";
}

TEST_F(PassScreens, ClaimRewardsAndTasks) {
  UISubsystem::PushUIPlugin<BattlePassMainUILogic>(nullptr, int(PassKind::Battle));
  ui.Step(0.5);
  ui.Click("OneKeyButton");
  // One request claims all open rewards of the pass.
  EXPECT_EQ(ui.Sent<Pass::TCM_REWARD>()->id_list, (std::vector<std::uint32_t>{1111, 1112}));
  ui.Receive(Pass::TSM_BATTLEPASS_UPDATE{
      .level = 12, .reward_list = {1111, 1112}, .buy_end_time = kNow + 1, .activity_id = 1});
  UISubsystem::PushUIPlugin<BattlePassTaskUILogic>();
  ui.Step(0.5);
  // Task 1 is the only daily task with status 1, so it is the one this button belongs to.
  ui.Click("GetButton");
  EXPECT_EQ(ui.Sent<Pass::TCM_TASK_BATTLEPASS_GETREWARD>()->taskstdid, 1u);
  // The claim has been sent but not answered: the task stays claimable until the server's next
  // message.
  EXPECT_TRUE(Datas().IsHaveTaskReward(EBattlePassTaskType::DDaily));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(PassScreens, TheCareerRemindsOfHonourOnceADay) {
  BattlePassManager& career = BattlePassManager::Of(PassKind::Career);
  // Task 11 is finished, but without the honour track it can't be claimed. It still raises the red
  // dot, until the weekly tab has been visited.
  ui.Receive(PROTO_CAREER::TSM_CAREER_TASK_LIST{
      .TaskList = {{.taskstdid = 11, .status = 1, .progress = {{.conditionid = 5175, .progressval = 15}}}}});
  EXPECT_TRUE(career.IsHaveTaskReward(EBattlePassTaskType::DDaily));
  UISubsystem::PushUIPlugin<CareerBpTaskUILogic>();
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("WeeklyRed")) << "the pass's red dot leads here";
  ui.Click("WeeklyTab");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("WeeklyRed"));
  EXPECT_FALSE(career.IsHaveTaskReward(EBattlePassTaskType::DDaily))
      << "finished tasks can't be claimed without the honour track";
  // The screen is open and no time passes before the checks, so it must redraw when the message
  // arrives.
  ui.Receive(PROTO_TASK_BATTLEPASS::TSM_TASK_BATTLEPASS_UPDATE{.level = 2, .honor_unlock = 1, .activity_id = 11});
  EXPECT_TRUE(career.IsHaveTaskReward(EBattlePassTaskType::DDaily));
  EXPECT_TRUE(ui.Shown("GetButton")) << "at once, also if the payment comes late";
  EXPECT_FALSE(Datas().TakeUnlockNews()) << "the other pass";
  // Taking the news also clears it, hence false the second time. Each pass keeps its own, and the
  // level news stays empty because the level was 2 before and after.
  EXPECT_TRUE(career.TakeUnlockNews());
  EXPECT_FALSE(career.TakeUnlockNews());
  EXPECT_FALSE(career.TakeLevelNews());
}

TEST_F(PassScreens, ShowWhatThePremiumTrackBringsLater) {
  // The argument is the present level, and only rewards after it are named. At level 30, the last
  // one, nothing is left and the open screen must hide the box.
  EXPECT_EQ(Datas().BestHonourRewards(12), (Items{{9011, 1}, {9013, 1}, {7061, 1}}));
  UISubsystem::PushUIPlugin<BuyHonBattlePassUILogic>();
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("Best"));
  message.level = 30;
  ui.Receive(message);
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("Best"));
}

TEST_F(PassScreens, NameWhatComesInsteadOfWhatThePlayerOwns) {
  // The title's id comes from the item's table row, so the test gives the player exactly the title
  // that reward 9011 would bring.
  const auto title = std::uint32_t(GetMetaData<StdItem>(9011)->item_to_param2);
  ui.Receive(PROTO_TITLE::TSM_TITLE{.title_list = {{.title_id = title}}});
  // BestHonourRewards lists the rewards as the table has them; AsReceived replaces what is owned
  // already. The title becomes 20000 of item 2002, while the other two stay. An item without a
  // replacement, such as 9013, gives no text.
  EXPECT_EQ(AsReceived(Datas().BestHonourRewards(12)), (Items{{2002, 20000}, {9013, 1}, {7061, 1}}));
  EXPECT_EQ(AnotherOneBrings(InsteadOf(9011)), "Another one brings 20000 Silver");
  EXPECT_EQ(AnotherOneBrings(InsteadOf(9013)), "");
}

TEST_F(PassScreens, SellHonourForTheWholeSeasonIfTheServerNamesNoOtherEnd) {
  // 0 stands for no date, not for a sale that ended in 1970; the end of the season applies
  // instead.
  message.buy_end_time = 0;
  // With these two the player has claimed all free rewards up to level 12, so the screen opens
  // with nothing left to collect.
  message.reward_list.insert(message.reward_list.end(), {1111, 1112});
  ui.Receive(message);
  UISubsystem::PushUIPlugin<BattlePassMainUILogic>(nullptr, int(PassKind::Battle));
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("BuyPassButton"));
}

TEST_F(PassScreens, SellAsManyLevelsAsThereAre) {
  message.honor_unlock = 1;
  ui.Receive(message);
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 1000);
  UISubsystem::PushUIPlugin<BuyLevBattlePassUILogic>();
  ui.Step(0.5);
  // Holding the button runs the number up until it meets its limit: 5 per season less the 2 in
  // buy_list leaves 3.
  ui.Hold("AddButton", 3);
  ui.Click("BuyButton");
  ui.Step(0.3);
  // The purchase asks for confirmation first, so the request is looked for only after this tap.
  ui.Click("OKButton");
  ui.Step(0.3);
  const auto request = ui.Sent<Pass::TCM_BUY_LEVEL>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->stdID, 3u);
  EXPECT_EQ(request->buy_count, 3u) << "limited to five per season, and two were bought before";
}

TEST_F(PassScreens, OffersForMoneyShowTheirFormerPrice) {
  // These rows replace the game's own table of offers, while the other tables stay the game's.
  // Price1 is the former price. Rows 9 and 10 both sell honour and differ only in it; the screen
  // must show the 6.25 of row 10.
  const TestTables tables({{&StdBattlepassBuy::kClass,
                            "id BuyType LevelNum price Icon Price1 Price2\n"
                            "8 1 5 five 5 9.99 4.99\n"
                            "9 0 0 honour 8 7.25\n10 0 0 honour 8 6.25\n"}},
                          TestTables::Others::OfTheGame);
  // Prices from the payment service are in cents, so 499 is the 4.99 of the table.
  ui.Receive(PROTO_CHARGE::TSM_CHARGE_ITEM{
      .Items = {{.ItemID = "five", .PriceType = "USD", .Price = 499, .activity_tag = "five"},
                {.ItemID = "honour", .PriceType = "USD", .Price = 500, .activity_tag = "honour"}}});
  UISubsystem::PushUIPlugin<BuyLevBattlePassUILogic>();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("BuyButton/OldPrice"), "[s]$9.99[/s]");
  UISubsystem::PushUIPlugin<BuyHonBattlePassUILogic>();
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("BuyButton/OldPrice"), "[s]$6.25[/s]") << "its new price is only the payment service's";
}

TEST_F(PassScreens, WhoReturnsWithMoreLevelsSeesTheLatest) {
  UISubsystem::PushUIPlugin<BattlePassMainUILogic>(nullptr, int(PassKind::Battle));
  ui.Step(0.5);
  // The main screen stays on the stack below the purchase screen, so this view can still be read
  // after the return.
  const auto view = ui.Find("NPSScrollView")->Get<engine::ScrollView>();
  // Returns where the list stands after a visit to the purchase screen during which the player
  // gains this many levels. The message arrives while the main screen is covered. The levels add
  // up over the calls, since message keeps them.
  const auto buy = [&](std::uint32_t levels) {
    UISubsystem::PushUIPlugin<BuyLevBattlePassUILogic>();
    ui.Step(0.6);
    message.level += levels;
    ui.Receive(message);
    UISubsystem::PopUIPlugin();
    ui.Step(0.6);
    return view->Offset().x;
  };
  const float before = view->Offset().x;
  EXPECT_GT(buy(5), before + 100);
  // Moves the list to its start, away from the player's level, so that a scroll back to that level
  // would show as a value other than 0.
  view->SetOffset({});
  EXPECT_EQ(buy(0), 0) << "without one, the player reads on";
}

TEST_F(PassScreens, TheChosenRewardStaysAfterALookElsewhere) {
  UISubsystem::PushUIPlugin<BattlePassMainUILogic>(nullptr, int(PassKind::Battle));
  ui.Step(0.5);
  // The levels arrive while the screen is open, so they count as seen. If they were still taken
  // for new on the return, the list would jump to the latest level and choose another reward.
  message.level = 14;  // such as tasks that count at midnight
  ui.Receive(message);
  ui.Step(0.2);
  const std::string before = ui.Text("ItemNameLabel");
  UISubsystem::PushUIPlugin<BuyLevBattlePassUILogic>();
  ui.Step(0.6);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("ItemNameLabel"), before);
}

TEST_F(PassScreens, TheTopRewardOnlyChangesWhenTheListMoves) {
  UISubsystem::PushUIPlugin<BattlePassMainUILogic>(nullptr, int(PassKind::Battle));
  ui.Step(0.5);
  const auto view = ui.Find("NPSScrollView")->Get<engine::ScrollView>();
  constexpr float kLevel = 116;  // units
  // Moves the list back by one level from where it opened, so the label has followed a scroll
  // before the refresh.
  view->SetOffset({view->Offset().x - kLevel, 0});
  ui.Step(0.2);
  const std::string before = ui.Text("GetTipsLabel");
  UISubsystem::Reflesh();  // as after each change of a balance
  EXPECT_EQ(ui.Text("GetTipsLabel"), before);
}

// Other servers send the tasks of all weeks at once.
TEST_F(PassScreens, WeeklyTasksAreListedFromTheirWeekOnAndSpecialOnesOnlyThen) {
  // The second week runs. 2011 is a weekly task of the first week and stays; 2016, a special one
  // of that week, is gone. 2026 is special and belongs to this week. 2031 comes with the third
  // week and isn't listed yet, even though its status is 1.
  ui.Receive(Pass::TSM_TASK_LIST{
      .task = {Task(2011, 0, 5141, 0), Task(2016, 0, 5146, 0), Task(2026, 0, 5152, 0), Task(2031, 1, 5153, 20)},
      .cur_week = 2});
  std::vector<std::uint32_t> listed;
  // List numbers are 200 plus the week, so this goes through all four weeks.
  for (const int list : {201, 202, 203, 204})
    for (const TaskData& task : Datas().Tasks.GetTaskList(PassKind::Battle, list, false)) listed.push_back(task.id);
  EXPECT_EQ(listed, (std::vector<std::uint32_t>{2011, 2026}));
}

TEST_F(PassScreens, SpecialTasksSayWhenTheirWeekOfTheSeasonEnds) {
  // Sends one special task for the given week and returns its text. If the list were empty, at(0)
  // would throw and fail the test.
  const auto textOf = [this](int week, std::uint32_t task) {
    ui.Receive(Pass::TSM_TASK_LIST{.task = {Task(task, 0, 5152, 0)}, .cur_week = std::uint32_t(week)});
    return Datas().Tasks.GetTaskList(PassKind::Battle, 200 + week, false).at(0).text;
  };
  // In UTC this is the start of 28 April. Week 2 ends 14 days later, at the start of 12 May, so
  // the text names 11 May as the last day, which is kNow + 10 days. Week 4 likewise gives 25 May,
  // kNow + 24 days.
  message.begin_time = kNow - 3 * kDay - kDay / 2;  // a midnight, but not that of the month
  message.end_time = message.begin_time + 28 * kDay;
  ui.Receive(message);
  EXPECT_THAT(textOf(2, 2026), testing::HasSubstr(GameUtil::DateText(kNow + 10 * kDay)));
  EXPECT_THAT(textOf(4, 2046), testing::HasSubstr(GameUtil::DateText(kNow + 24 * kDay)));
}

TEST_F(PassScreens, ANewDayDoesntRemindWhoReadsTheWeeklyTasks) {
  UISubsystem::PushUIPlugin<BattlePassTaskUILogic>();
  ui.Step(0.5);
  ui.Click("WeeklyTab");
  ui.Step(0.2);
  // The clock moves before the tasks arrive, so the message makes the screen redraw on the new day
  // while the weekly tab is open.
  GlobalDatas::Datas().SetCurServerTime(kNow + kDay);
  ui.Receive(Pass::TSM_TASK_LIST{.task = {Task(2021, 0, 5147, 3)}, .cur_week = 2});
  EXPECT_FALSE(ui.Shown("WeeklyRed")) << "its tab can't be tapped now";
}

TEST_F(PassScreens, TheCareerRemindsOnTheNextDayWhoReturnsToTheWeeklyTasks) {
  // The task is unfinished and honour is still locked, so it is the visit to the weekly tab that
  // brings up the dialog.
  ui.Receive(PROTO_CAREER::TSM_CAREER_TASK_LIST{.TaskList = {{.taskstdid = 11}}});
  UISubsystem::PushUIPlugin<CareerBpTaskUILogic>();
  ui.Step(0.5);
  ui.Click("WeeklyTab");
  ui.Step(0.5);
  // The dialog must have been shown and closed again, otherwise the checks further down would pass
  // with the first one still open.
  ASSERT_TRUE(ui.Shown("DialogFrame"));
  ui.Click("CancelButton");
  ui.Step(0.5);
  ASSERT_FALSE(ui.Shown("DialogFrame"));
  ui.Click("DailyTab");
  ui.Click("WeeklyTab");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("DialogFrame")) << "at each visit";
  ui.Click("CancelButton");
  ui.Step(0.5);
  // Midnight passes while another screen covers the tasks. The return taps no tab, so the dialog
  // must come from the change of day.
  UISubsystem::PushUIPlugin<BuyLevBattlePassUILogic>();
  ui.Step(0.6);
  GlobalDatas::Datas().SetCurServerTime(kNow + kDay);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("DialogFrame"));
}

TEST_F(PassScreens, TheirHelpStaysOnItsPage) {
  UISubsystem::PushUIPlugin<BattlePassHelpUILogic>();
  ui.Step(0.5);
  const std::string first = ui.Text("HelpLabel");
  ui.Click("RightPageButton");
  ui.Step(0.5);
  const std::string second = ui.Text("HelpLabel");
  // The pages must differ, or the last check would also pass if the refresh went back to the first
  // page.
  EXPECT_NE(second, first);
  UISubsystem::Reflesh();  // as after each change of a balance
  EXPECT_EQ(ui.Text("HelpLabel"), second);
}

TEST_F(PassScreens, LookGood) {
  ui.Pictures("pass", [] { UISubsystem::PushUIPlugin<BattlePassMainUILogic>(); });
  ui.Pictures("pass tasks", [] { UISubsystem::PushUIPlugin<BattlePassTaskUILogic>(); });
  ui.Pictures("pass weeks", [this] {
    UISubsystem::PushUIPlugin<BattlePassTaskUILogic>();
    ui.Step(0.5);
    ui.Click("WeeklyTab");
  });
  ui.Pictures("pass levels", [] { UISubsystem::PushUIPlugin<BuyLevBattlePassUILogic>(); });
  ui.Pictures("pass honour", [] { UISubsystem::PushUIPlugin<BuyHonBattlePassUILogic>(); });
  ui.Pictures("pass help", [] { UISubsystem::PushUIPlugin<BattlePassHelpUILogic>(); });
  ui.Pictures("pass advert", [] { UISubsystem::PushUIPlugin<BattlePassAdUILogic>(); });
  // The pictures above need the player at level 12, so this change comes last. It reaches level 30
  // with honour and marks the rewards of both tracks as claimed; 1101 to 1110 are then in the list
  // twice, as the fixture had already put them there.
  message.level = 30;
  message.honor_unlock = 1;
  for (const auto track : {PassLevels::kFree, PassLevels::kHonour})
    for (const StdBattlepassAward* reward : Datas().Rewards(track))
      message.reward_list.push_back(std::uint32_t(reward->id));
  ui.Receive(message);
  ui.Pictures("pass finished",
              [] { UISubsystem::PushUIPlugin<BattlePassMainUILogic>(nullptr, int(PassKind::Battle)); });
}

}  // namespace pass_screen_test
