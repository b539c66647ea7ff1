// What tasks and rankings make of tables and messages that our own server never has.
#include "activities/challenge/TaskChallengeUILogic.h"
#include "activities/pass/PassOffer.h"
#include "activities/rankings/RankMainUILogic.h"
#include "lobby/main/ActivityPageUILogic.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_CAREER.h"
#include "protocol/PROTO_FLASHSALEGIFT.h"
#include "protocol/PROTO_TASKCHALLENGE.h"
#include "protocol/PROTO_TASKDAILY.h"
#include "rules/activities/AchievementRequirements.h"
#include "rules/activities/TaskConditions.h"
#include "state/activities/medals/MedalExchangeDataManager.h"
#include "state/activities/pass/BattlePassManager.h"
#include "state/activities/tasks/Achievements.h"
#include "state/activities/tasks/DailyTasks.h"
#include "state/match/Rankings.h"
#include "tables/rows_activity.h"
#include "tables/rows_general.h"
#include "tables/rows_ranking.h"
#include "tables/rows_task.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "ui/language/StringMessageLoc.h"

namespace other_tasks_test {

using Others = TestTables::Others;

// No message is received here, so the list must come from the tables alone. Row 7 leads by its
// Taskid 901 to the completion row 901, whose ConditionP1 of 5 is the target in "0/5". The 0 and
// the running status stand in for the record that the server hasn't sent.
TEST(TasksOfOtherPublishers, AreListedBeforeTheServerHasARecord) {
  PlayerRig ui;
  const TestTables tables({{&StdRecordTask::kClass, "ID taskName Taskid BattlePassTaskType\n7 ID_Fund 901 0\n"},
                           {&StdTaskComplete::kClass, "protoID completeCondition ConditionP1\n901 14 5\n"}},
                          Others::OfTheGame);
  const auto tasks = BattlePassManager::Of(PassKind::Career).Tasks.GetTaskList(PassKind::Career, 101, false);
  // An assertion rather than an expectation, because the next lines index the list and an empty
  // one would be undefined behaviour.
  ASSERT_EQ(tasks.size(), 1u);
  EXPECT_EQ(tasks[0].status, kTaskRuns);
  EXPECT_EQ(ProgressText(tasks[0]), "0/5");
}

// Conditions are read up to the first empty one. Both rows leave the second at 0 and fill the
// third with 4, and that 4 must be neither reported nor moved up into the gap.
TEST(TasksOfOtherPublishers, AskForNothingAfterAnEmptyCondition) {
  StdTaskAch achievement;
  achievement.complete_id1 = 3;
  achievement.complete_id3 = 4;
  EXPECT_EQ(RequirementsOf(achievement)[0].condition, 3);
  EXPECT_EQ(RequirementsOf(achievement)[2].condition, 0);
  StdTaskDaily daily;
  daily.completeID1 = 3;
  daily.completeID3 = 4;
  // The result has five places whatever the row holds. The 4 in completeID3 becomes 0, so the
  // outcome is 3 and four zeros, not 3, 0, 4.
  EXPECT_EQ(TaskConditions::Of(daily), (std::vector{3, 0, 0, 0, 0}));
}

// The shownum column decides how far a request reaches. Board 9 says 300 and board 21 says 7, so
// the to_idx of a request also tells which board it is for: 300 on opening means that board 9
// comes first, although its row stands second.
TEST(RankingsOfOtherPublishers, ShowAsManyPlacesAsTheirTableSays) {
  PlayerRig ui;
  ui.Receive(PROTO_RANK::TSM_RANK_SWITCH{.rank_switch = 1});
  const TestTables tables({{&StdRank::kClass,
                            "id rank_name rank_type rank_reorder type shownum label1_lenth label1_data1\n"
                            "21 ID_Rank_Ladder 1 1 0 7 100 1\n9 ID_Rank_Ranks 0 2 1 300 100 1\n"}},
                          Others::OfTheGame);
  UISubsystem::PushUIPlugin<RankMainUILogic>();
  ui.Step(0.6);
  EXPECT_EQ(ui.Sent<PROTO_RANK::TCM_RANK_REQUEST>()->to_idx, 300u) << "all at once";
  ui.Click("RankTab21");
  EXPECT_EQ(ui.Sent<PROTO_RANK::TCM_RANK_REQUEST>()->to_idx, 7u);
}

// Row 30 has a racemap, but its rank_type of 3 isn't that of a race. The board must therefore work
// as an ordinary list with the answer below and not wait for the list of a course.
TEST(RankingsOfOtherPublishers, HaveNoCoursesUnlessTheyAreRaces) {
  PlayerRig ui;
  const TestTables tables({{&StdRank::kClass,
                            "id rank_name rank_type rank_reorder type shownum racemap label1_lenth label1_data1\n"
                            "30 ID_Rank_Ranks 3 1 0 50 3 100 2\n"}},
                          Others::OfTheGame);
  UISubsystem::PushUIPlugin<RankMainUILogic>();
  ui.Step(0.6);
  const auto asked = ui.Sent<PROTO_RANK::TCM_RANK_REQUEST>();
  ASSERT_TRUE(asked);
  // The answer returns the param_list of the request, so it reaches the list that the screen asked
  // for, whatever key that is. The player's own place is 12, while the list holds just the first
  // place.
  ui.Receive(PROTO_RANK::TSM_RANK_RESULT{.rank_id = 30,
                                         .rank_idx = 12,
                                         .player_list = {{.role_id = "5", .rank_value = 8, .rank_idx = 1}},
                                         .param_list = asked->param_list});
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("NobodyLabel"));
  EXPECT_TRUE(ui.Shown("FirstItem"));
  EXPECT_EQ(ui.Text("PersonalList/Column#1/Value"), "12") << "the place, whatever the table names there";
}

// The number of the event comes from type_int in row 66. With 777 there, an activity 777 that the
// server announces has to count as the medal event.
TEST(MedalsOfOtherPublishers, AreGivenInTheEventThatTheirTableNames) {
  PlayerRig ui;
  const TestTables tables({{&StdOther::kClass, "ID type_int\n66 777\n"}}, Others::OfTheGame);
  constexpr std::uint32_t now = 1'935'000'000;
  // The clock is set before the list arrives. The activity began 10 seconds earlier and ends 100
  // seconds later, so the medal event is running at this moment.
  GlobalDatas::Datas().SetCurServerTime(now);
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{.activities = {{.activity_id = 777,
                                                               .start_time = now - 10,
                                                               .end_time = now + 100,
                                                               .show_start_time = now - 10,
                                                               .show_end_time = now + 100}}});
  EXPECT_TRUE(MedalExchangeDataManager::Ins().Runs());
}

// A needLv or needVip of -1 means no requirement. Read as an unsigned number it would be larger
// than any rank, and both lists would be empty.
TEST(TasksOfOtherPublishers, AreForEverybodyIfTheirRankIsBelowTheFirst) {
  PlayerRig ui;
  const TestTables tables({{&StdTaskDaily::kClass, "protoID taskName needLv needVip\n7 ID_Do_Win -1 -1\n"},
                           {&StdTaskAch::kClass, "protoID taskName needLv\n7 ID_Do_Win -1\n"}},
                          Others::OfTheGame);
  // The server names just the daily task. The achievement with the same number 7 is open without a
  // message, from its table row alone.
  ui.Receive(PROTO_TASKDAILY::TSM_TASKDAILY_LIST{.task = {{.taskstdid = 7}}});
  EXPECT_EQ(DailyTasks::Ins().Shown().size(), 1u);
  EXPECT_EQ(Achievements::Ins().Open().size(), 1u);
}

// Name and description use different texts, ID_Fund and ID_Rank_Ladder, so a screen that fell back
// to the name would be noticed. Both tables share completion row 901, and the pass list and the
// challenge screen are checked in turn.
TEST(TasksOfOtherPublishers, AreDescribedInTheirOwnWords) {
  PlayerRig ui;
  const TestTables tables(
      {{&StdTaskChallenge::kClass, "protoID taskName describe completeID1\n7 ID_Fund ID_Rank_Ladder 901\n"},
       {&StdRecordTask::kClass, "ID taskName describe Taskid\n7 ID_Fund ID_Rank_Ladder 901\n"},
       {&StdTaskComplete::kClass, "protoID completeCondition ConditionP1\n901 14 5\n"}},
      Others::OfTheGame);
  const auto tasks = BattlePassManager::Of(PassKind::Career).Tasks.GetTaskList(PassKind::Career, 101, false);
  ASSERT_EQ(tasks.size(), 1u);
  EXPECT_EQ(tasks[0].text, L("ID_Rank_Ladder"));
  // The task has to arrive before the screen opens, so that there is a TaskItem whose description
  // can be read.
  ui.Receive(PROTO_TASKCHALLENGE::TSM_TASKCHALLENGE_LIST{.task = {{.taskstdid = 7}}});
  UISubsystem::PushUIPlugin<TaskChallengeUILogic>();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("TaskItem/Des"), L("ID_Rank_Ladder"));
}

// Five exchanges have been made, but the table has prices for two. The price then stays at that of
// the last row, 300, instead of running past the end of the table.
TEST(TasksOfOtherPublishers, CanBeExchangedMoreOftenThanThereArePrices) {
  PlayerRig ui;
  const TestTables tables({{&StdTaskChallenge::kClass, "protoID taskName completeID1\n7 ID_Fund 901\n"},
                           {&StdTaskChallengePrice::kClass, "ID currencyType currencyCount\n1 2 100\n2 2 300\n"}},
                          Others::OfTheGame);
  ui.Receive(PROTO_TASKCHALLENGE::TSM_TASKCHALLENGE_LIST{
      .task = {{.taskstdid = 7}}, .refresh_count = 5, .free_count = 0, .total_count = 3});
  UISubsystem::PushUIPlugin<TaskChallengeUILogic>();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("ExchangeButton/Price"), "300");
}

// One row is changed step by step. While BuyType is 0, a LevelNum of 1 still gives 0 levels and a
// LimitType of 1 sets no limit. MoneyType 1 counts as play money only after StdBattlepassType
// becomes 1.
TEST(PassesOfOtherPublishers, SellHonourAloneWhateverElseItsRowSays) {
  StdBattlepassBuy honour;  // BuyType and SetType are 0
  honour.LevelNum = honour.MoneyType = honour.LimitType = 1;
  EXPECT_EQ(PassLevels::LevelsOf(honour), 0);
  EXPECT_FALSE(PassLevels::IsLimited(honour));
  EXPECT_FALSE(PassLevels::IsForPlayMoney(honour));
  honour.StdBattlepassType = 1;
  EXPECT_TRUE(PassLevels::IsForPlayMoney(honour)) << "the career's";
}

// The three rows differ only in BuyType. Row 3 with type 1 sells levels and is offered; the
// unknown type 2 and the type 0 of row 5 don't appear in this list.
TEST(PassesOfOtherPublishers, OnlySellHonourAndLevels) {
  PlayerRig ui;
  const TestTables tables({{&StdBattlepassBuy::kClass, "id BuyType\n3 1\n4 2\n5 0\n"}}, Others::OfTheGame);
  const auto offers = OffersOf(BattlePassManager::Of(PassKind::Battle), false);
  ASSERT_EQ(offers.size(), 1u);
  EXPECT_EQ(offers[0]->id, 3);
}

// LevelNum stays 0 here, which counts as one level, so a row without that column still sells
// something.
TEST(PassesOfOtherPublishers, SellOneLevelUnlessTheRowSaysMore) {
  StdBattlepassBuy level;
  level.BuyType = 1;
  EXPECT_EQ(PassLevels::LevelsOf(level), 1);
  level.MoneyType = 1;
  level.Price1 = "1,280";
  // The comma groups thousands: "1,280" is 1280, and two of them cost 2560. A reading that stopped
  // at the comma would give 2.
  EXPECT_EQ(PassLevels::PriceOf(level, 2).at(0).count, 2560);
}

// The game's own tables don't have that page.
TEST(CarouselsOfOtherPublishers, ShowTheStoresBags) {
  PlayerRig ui;
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  // The bag begins now and has 9000 seconds left, so it is on sale during both checks below.
  PROTO_FLASHSALEGIFT::TGiftInfo bag{.ID = 21, .SurplusTime = 9000, .BeginTime = std::uint32_t(now)};
  bag.MainItem.Make() = {1003, 2};
  ui.Receive(PROTO_FLASHSALEGIFT::TSM_GIFT_LIST{.list = {bag}});
  // The pages are worked out anew at each call, so the same question can be put before and after
  // the table changes. Each page's entrance is dereferenced, so it must not be null.
  const auto shows = [] {
    return std::ranges::any_of(ActivityPageUILogic::Open(),
                               [](const auto& page) { return page.entrance->name == "LimitedTimeGiftButton"; });
  };
  // This first check shows that the bag isn't enough by itself. The page appears once the table
  // has a row for activity 37, with the same bag still on sale.
  EXPECT_FALSE(shows());
  const TestTables tables({{&StdActivityPage::kClass, "ID activity_id Theorder\n1 37 1\n"}}, Others::OfTheGame);
  EXPECT_TRUE(shows());
}

}  // namespace other_tasks_test
