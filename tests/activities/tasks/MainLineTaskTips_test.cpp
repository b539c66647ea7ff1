/*
 * Feeds task messages to a simulated player's lobby and checks when the main-line task panel
 * appears, what it says and what a tap on it sends. The panel depends on three things that the
 * tests vary: the player's rank, the guide step and the task list. The lobby screen has to be
 * pushed first and the clock stepped after each change, because the checks read what is on the
 * screen and not the state behind it.
 */
#include "activities/tasks/MainLineTaskTips.h"

#include "lobby/main/DepotMainUILogic.h"
#include "protocol/PROTO_TASKMAINLINE.h"
#include "state/lobby/GuideDatas.h"
#include "tables/rows_guide.h"
#include "tables/rows_item.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

using namespace PROTO_TASKMAINLINE;

namespace {

// The panel is hidden until the guide has ended. It shows the progress, and a tap claims the reward.
TEST(MainLineTask, ShowsTheNextTaskAndClaimsItsReward) {
  PlayerRig ui;
  GlobalDatas::Datas().SetMilitaryrank(12);  // when the menu is full
  UISubsystem::PushUIPlugin<DepotMainUILogic>();
  ui.Receive(TSM_TASKMAINLINE_LIST{.task = {{.taskstdid = 2, .progress = {{.conditionid = 102, .progressval = 1}}}}});
  ui.Step(1.5);
  // The task is already known here, but the guide step hasn't been set to its end, so the panel
  // must stay hidden.
  EXPECT_FALSE(ui.Shown("TaskDesLab"));
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  ui.Step(1.5);
  EXPECT_EQ(ui.Text("TaskDesLab") + " " + ui.Text("TaskTips"), "Destroy 3 vehicles 1/3");
  // Status 1 means that the reward can be claimed, so the tap below sends a request for task 2.
  ui.Receive(TSM_TASKMAINLINE_UPDATE{.task = {{.taskstdid = 2, .status = 1}}});
  ui.Click("MainLineTaskTips/BG");
  ui.Step(0.2);
  const auto asked = ui.Sent<TCM_TASKMAINLINE_GETREWARD>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->taskstdid, 2u);
  ui.Receive(TSM_TASKMAINLINE_UPDATE{.task = {{.taskstdid = 2, .status = 2}}});
  ui.Step(0.2);
  EXPECT_FALSE(ui.Shown("TaskDesLab")) << "hidden after the last task is claimed";
}

TEST(MainLineTask, ARankMayUnlockIt) {
  // One row replaces the unlock table: function 59 opens at level 3. Rank 2 must therefore hide
  // the panel and rank 3 show it.
  const TestTables tables({{&StdFunctionOpen::kClass, "ID level\n59 3\n"}}, TestTables::Others::OfTheGame);
  PlayerRig ui;
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  for (const std::uint32_t rank : {2, 3}) {
    GlobalDatas::Datas().SetMilitaryrank(rank);
    // Without this the second pass would look at the lobby that was opened with rank 2.
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<DepotMainUILogic>();
    ui.Receive(TSM_TASKMAINLINE_LIST{.task = {{.taskstdid = 2}}});
    ui.Step(1.5);
    EXPECT_EQ(ui.Shown("TaskDesLab"), rank == 3);
  }
}

TEST(MainLineTask, ARewardThatTheTablesNoLongerHaveIsHidden) {
  // The item table shrinks to item 2001, so the reward of task 2 points to a row that is gone.
  // Only its icon may disappear; the task itself stays.
  const TestTables tables({{&StdItem::kClass, "id item_name\n2001 Gold\n"}}, TestTables::Others::OfTheGame);
  PlayerRig ui;
  GlobalDatas::Datas().SetMilitaryrank(12);
  GuideDatas::Ins().ServerSyncGuideStep = GuideDatas::kEnd;
  UISubsystem::PushUIPlugin<DepotMainUILogic>();
  ui.Receive(TSM_TASKMAINLINE_LIST{.task = {{.taskstdid = 2, .progress = {{.conditionid = 102, .progressval = 1}}}}});
  ui.Step(1.5);
  EXPECT_TRUE(ui.Shown("TaskDesLab"));
  EXPECT_FALSE(ui.Shown("RewardIcon"));
}

}  // namespace
