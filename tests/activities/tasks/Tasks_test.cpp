/*
 * Checks the state behind the task screen: which daily tasks and achievement steps are offered,
 * and whether a reward waits. Messages go in through the rig, and the shared DailyTasks,
 * Achievements and TaskDataManager are then asked for the result. Because they are shared, each
 * answer reflects all messages received so far in the test, and the order of the messages matters.
 * Only the test of the boxes builds a panel and taps it.
 */
#include "activities/tasks/TaskProgressUILogic.h"
#include "protocol/PROTO_TASKACH.h"
#include "protocol/PROTO_TASKDAILY.h"
#include "state/activities/tasks/Achievements.h"
#include "state/activities/tasks/DailyTasks.h"
#include "state/lobby/GuideDatas.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

using namespace PROTO_TASKDAILY;
using namespace PROTO_TASKACH;

namespace {

struct Tasks : testing::Test {
  PlayerRig ui;
  // Rank 3 is too low for daily task 30. The guide has to be over, or no daily reward would be
  // reported.
  void SetUp() override {
    GlobalDatas::Datas().SetMilitaryrank(3);
    GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  }
  // Turns a list of row pointers into plain ids, so that a test compares content and order at
  // once.
  template <class Rows> static std::vector<int> Ids(const Rows& rows) {
    std::vector<int> ids;
    for (const auto* row : rows) ids.push_back(row->protoID);
    return ids;
  }
};

TEST_F(Tasks, DailyTasksComeFromTheLastListAndFitTheRank) {
  const DailyTasks& tasks = DailyTasks::Ins();
  ui.Receive(TSM_TASKDAILY_LIST{.task = {{.taskstdid = 15, .status = kTaskWaits}}});
  // Four tasks come in and two are shown: 30 is above the player's rank and 9999 is dropped as
  // well. Both of these wait for a claim, so they would raise a red dot if they were still
  // counted.
  ui.Receive(TSM_TASKDAILY_LIST{.task = {{.taskstdid = 4},
                                         {.taskstdid = 30, .status = kTaskWaits},  // needs a higher rank
                                         {.taskstdid = 2},
                                         {.taskstdid = 9999, .status = kTaskWaits}},
                                .whole = true});
  EXPECT_EQ(Ids(tasks.Shown()), (std::vector{2, 4}));
  EXPECT_FALSE(tasks.IsHaveTaskDailyReward()) << "a new list replaces yesterday's tasks";
  ui.Receive(TSM_TASKDAILY_UPDATE{.task = stTask{.taskstdid = 4, .status = kTaskWaits}});
  EXPECT_TRUE(tasks.IsHaveTaskDailyReward());
  GuideDatas::Ins().ServerSyncGuideStep = 0;
  EXPECT_FALSE(tasks.IsHaveTaskDailyReward()) << "no red dots during the guide";
}

TEST_F(Tasks, OfEachChainOfAchievementsTheNextStepIsOpen) {
  const Achievements& all = Achievements::Ins();
  // Asks for the open steps anew at each call, so it follows the messages. At least one step must
  // be open, as front() on an empty vector is undefined.
  const auto first = [&] { return Ids(all.Open()).front(); };
  EXPECT_EQ(first(), 11);
  EXPECT_FALSE(all.IsHaveTaskAchReward());
  // 149 is enough for step 11 but one short of the 150 for step 12. The same value thus gives a
  // reward now and none after 11 is claimed.
  ui.Receive(TSM_TASKACH_DATA{.data_list = {{.data_id = 5101, .data_value = 149}}});
  EXPECT_TRUE(all.IsHaveTaskAchReward());
  ui.Receive(TSM_TASKACH_REWARD_LIST{.ach_list = {11}});
  // Repeats 11 and adds 21; the repetition must do no harm.
  ui.Receive(TSM_TASKACH_REWARD_LIST{.ach_list = {11, 21}});
  EXPECT_EQ(first(), 12);
  EXPECT_FALSE(all.IsHaveTaskAchReward()) << "149 of 150";
  // Only 12 is named, yet 21 is still finished below: these lists add to what is known. Step 11 is
  // no longer listed, as 12 has taken its place.
  ui.Receive(TSM_TASKACH_REWARD_LIST{.ach_list = {12}});
  EXPECT_EQ(Ids(all.Finished()), (std::vector{21, 12})) << "the latest step of each chain";
}

TEST_F(Tasks, OfSeveralConditionsTheListShowsWhatIsMissingAndOnlyPaidRewards) {
  // A copy, so that the changes below don't reach the table.
  StdTaskAch row = *GetMetaData<StdTaskAch>(11);
  row.complete_id2 = 5102;
  row.complete_data2 = 10;
  row.Reward2 = 0;
  row.Reward3 = 2001;  // after a gap: the server doesn't give it
  row.RewardNum3 = 5;
  // 25 meets the first condition, while the second has 4 of 10. The description must therefore
  // show 4 and 10.
  ui.Receive(TSM_TASKACH_DATA{.data_list = {{.data_id = 5101, .data_value = 25}, {.data_id = 5102, .data_value = 4}}});
  const TaskData shown = Achievements::Ins().Describe(row);
  EXPECT_EQ(shown.status, kTaskRuns);
  EXPECT_EQ(shown.reached, 4);
  EXPECT_EQ(shown.needed, 10);
  EXPECT_EQ(shown.rewards.size(), 1u);
}

TEST_F(Tasks, PointsOpenBoxesOfTheDayAndOfTheWeek) {
  // Box 1 of the day is already claimed and 50 points are enough for box 2, which the tap below
  // asks for.
  ui.Receive(TSM_SEND_PROGRESS_REWARD{
      .daily_progress = 50, .weekly_progress = 210, .daily_rewards = {1}, .weekly_rewards = {11, 12}});
  EXPECT_TRUE(TaskDataManager::Ins().IsHaveCanGetBox());
  TaskProgressUILogic boxes;  // a panel of the task screen
  boxes.Init(nullptr, ui.Make("TaskProgressUILogic"), {});
  boxes.ShowUI({});
  ui.Step(0.2);
  ui.Click("DailyTaskProgress/Box#4");
  const auto claim = ui.Sent<TCM_GET_PROGRESS_REWARD>();
  ASSERT_TRUE(claim);
  EXPECT_EQ(claim->reward_id, 2u);
  // Now both boxes of the day are claimed, so what can still be claimed is a box of the week.
  ui.Receive(TSM_SEND_PROGRESS_REWARD{.daily_progress = 50, .weekly_progress = 210, .daily_rewards = {1, 2}});
  EXPECT_TRUE(TaskDataManager::Ins().IsHaveCanGetBox()) << "the box of the week";
  EXPECT_EQ(ui.Text("DailyTaskProgress/Box#4/StateTip"), "Claimed");
  EXPECT_EQ(ui.Text("WeekTaskProgress/Box#4/StateTip"), "Claim");
  EXPECT_EQ(ui.Problems(), "");
  // Hidden while the panel and the rig both still exist; the local panel is destroyed before the
  // fixture's rig.
  boxes.HideUI();
}

}  // namespace
