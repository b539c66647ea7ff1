/*
 * Plays through the task screen as a player would: messages fill the state, taps on the screen
 * send requests, and later messages change what is shown. The fixture delivers daily tasks,
 * progress points and achievements before any screen exists, and Open then brings up the screen on
 * a chosen page. Time is stepped between a tap and the next check because pages, windows and
 * finished tasks change over a moment. Many tests end by asking the rig whether the UI met any
 * problems.
 */
#include "activities/tasks/TaskMainUILogic.h"

#include "activities/challenge/TaskChallengeUILogic.h"
#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_SETTING.h"
#include "protocol/PROTO_TASKACH.h"
#include "protocol/PROTO_TASKCHALLENGE.h"
#include "protocol/PROTO_TASKDAILY.h"
#include "protocol/PROTO_TASKMAINLINE.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "tests/rig/PlayerRig.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/jumps/UICommon.h"

#include <gtest/gtest.h>

namespace task_main_test {

using namespace PROTO_TASKDAILY;
using namespace PROTO_TASKACH;

struct TaskMain : testing::Test {
  TaskMain() {
    GlobalDatas::Datas().SetMilitaryrank(5);
    const auto task = [](std::uint32_t id, std::uint32_t status, std::uint32_t condition, std::uint32_t reached) {
      return stTask{
          .taskstdid = id, .status = status, .progress = {{.conditionid = condition, .progressval = reached}}};
    };
    // Task 1 alone has status 1, so its claim button is the one that the first test finds on the
    // daily page.
    ui.Receive(TSM_TASKDAILY_LIST{.task = {task(1, 1, 5001, 1), task(2, 0, 5002, 2), task(3, 0, 5003, 0),
                                           task(4, 2, 5004, 5), task(5, 0, 5005, 1), task(8, 0, 5008, 0)}});
    ui.Receive(TSM_SEND_PROGRESS_REWARD{.daily_progress = 45, .weekly_progress = 210, .daily_rewards = {1}});
    // With 11 claimed, the next step of its chain, 12, is the open one.
    ui.Receive(TSM_TASKACH_REWARD_LIST{.ach_list = {11}});
    // The counter 5102 stands at 12, which is enough for the ten victories of achievement 21. The
    // counter 5101 at 34 is far below the 150 that achievement 12 needs, so 21 is the one to
    // claim.
    ui.Receive(
        TSM_TASKACH_DATA{.data_list = {{.data_id = 5101, .data_value = 34}, {.data_id = 5102, .data_value = 12}}});
  }
  // An empty param leaves the choice of the page to the screen; a task type in it opens that page
  // directly. The step lets the screen finish opening before a test taps or reads it.
  void Open(const Param& param = {}) {
    UISubsystem::PushUIPlugin<TaskMainUILogic>(nullptr, param);
    ui.Step(0.6);
  }
  PlayerRig ui;
};

TEST_F(TaskMain, ClaimsTasksBoxesAndAchievements) {
  Open();
  ui.Click("GetButton");
  EXPECT_EQ(ui.Sent<TCM_TASKDAILY_GETREWARD>()->taskstdid, 1u);
  ui.Step(1.5);
  EXPECT_TRUE(HeldButton::Is(*ui.Find("GetButton"))) << "a second claim before a late answer would be refused";
  // The answer says that task 1 still waits for its claim, so the button has to come free for
  // another try.
  ui.Receive(TSM_TASKDAILY_UPDATE{.task = stTask{.taskstdid = 1, .status = kTaskWaits}});
  EXPECT_FALSE(HeldButton::Is(*ui.Find("GetButton")));
  ui.Click("TaskTab1");
  ui.Step(0.5);
  ui.Click("GetButton");
  EXPECT_EQ(ui.Sent<TCM_TASKACH_GETREWARD>()->ach_id, 21u) << "the achievement for ten victories";
  ui.Click("TaskTab2");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("NoTasks"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(TaskMain, ATapOnAnAchievementShowsItsNextSteps) {
  Open(std::int32_t(ETaskType::Ach));
  ui.Click("TaskItem#2");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("SelectedTaskItem"));
  // The same step is shown twice, as the selected task and in the list of the steps that follow,
  // and both must have the same name.
  EXPECT_EQ(ui.Text("SelectedTaskItem/TaskName"), ui.Text("Following/TaskItem#1/TaskName"))
      << "the achievement's next step";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(TaskMain, AnAchievementForDailyTasksLeadsToTheirPage) {
  Open(std::int32_t(ETaskType::Ach));
  // The label belongs to the daily page. It is hidden on the achievements, so its appearance
  // further down proves that the jump has changed the page.
  EXPECT_FALSE(ui.Shown("TaskTipLabel"));
  UICommon::ShowQuickUI({QUI_DayTask});
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("TaskTipLabel"));
  ui.Click("TaskTab1");
  ui.Step(0.5);
  // The second round opens the window with the next steps before it jumps, since that window lies
  // above the pages and has to close as well.
  ui.Click("TaskItem#2");
  ui.Step(0.5);
  ASSERT_TRUE(ui.Shown("SelectedTaskItem"));
  UICommon::ShowQuickUI({QUI_DayTask});
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("TaskTipLabel"));
  EXPECT_FALSE(ui.Shown("SelectedTaskItem")) << "the window with its next steps doesn't cover them";
}

TEST_F(TaskMain, WhoHasClaimedAllAchievementsIsToldSo) {
  // The list is built from the table itself, so no chain has a step left, even after rows are
  // added.
  TSM_TASKACH_REWARD_LIST all;
  for (const StdTaskAch& row : GetMetaDataMap<StdTaskAch>()) all.ach_list.push_back(std::uint32_t(row.protoID));
  ui.Receive(std::move(all));
  Open(std::int32_t(ETaskType::Ach));
  ASSERT_TRUE(ui.Shown("NoTasks"));
  EXPECT_EQ(ui.Text("NoTasks"), L("ID_Task_NoneLeft"));
}

TEST_F(TaskMain, ADayWithoutTasksIsNoEmptyPage) {
  // An empty list that is marked as whole removes the six tasks of the fixture.
  ui.Receive(TSM_TASKDAILY_LIST{.whole = true});
  Open(std::int32_t(ETaskType::Daily));
  ASSERT_TRUE(ui.Shown("NoTasks"));
  EXPECT_EQ(ui.Text("NoTasks"), L("ID_Task_NoneToday"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(TaskMain, AMainTaskLeavesOnceClaimedBeforeTheNextOneComes) {
  using namespace PROTO_TASKMAINLINE;
  ui.Receive(TSM_TASKMAINLINE_LIST{.task = {{.taskstdid = 2, .status = kTaskWaits}}});
  Open();
  // The name is compared with itself later, so the test doesn't depend on the wording in the
  // tables.
  const std::string claimed = ui.Text("LineTaskObj/TaskName");
  // Task 3 arrives and no time passes before the next two checks. They see the moment in which
  // task 2 is still leaving: its name is there, but its button is gone.
  ui.Receive(TSM_TASKMAINLINE_UPDATE{.task = {{.taskstdid = 3}}});
  EXPECT_EQ(ui.Text("LineTaskObj/TaskName"), claimed);
  EXPECT_FALSE(ui.Shown("LineTaskObj/GetButton")) << "a double tap would claim it once more";
  ui.Step(0.6);
  EXPECT_NE(ui.Text("LineTaskObj/TaskName"), claimed);
  // Nothing follows task 3, so after the same 0.6 seconds the whole panel must be gone instead of
  // showing another task.
  ui.Receive(TSM_TASKMAINLINE_UPDATE{.task = {{.taskstdid = 3, .status = kTaskClaimed}}});
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("LineTaskObj")) << "that was the last one";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(TaskMain, AFingerLeadsToTheFirstRewardEvenAfterALookAtTheTasks) {
  using PROTO_SETTING::TCM_SETTING;
  GlobalDatas::Datas().SetMilitaryrank(1);
  // No main task waits during this first look, so the finger mustn't count as used yet and no
  // setting may be sent.
  Open();
  EXPECT_FALSE(ui.Sent<TCM_SETTING>());
  UISubsystem::CloseUI(UISubsystem::GetUI<TaskMainUILogic>());
  ui.Step(0.6);
  ui.Receive(PROTO_TASKMAINLINE::TSM_TASKMAINLINE_LIST{.task = {{.taskstdid = 1, .status = kTaskWaits}}});
  Open();
  // That the finger was used is remembered through a setting sent to the server. If the first look
  // had already sent it, the player would never be led to the reward.
  const auto used = ui.Sent<TCM_SETTING>();
  ASSERT_TRUE(used) << "the finger has done its work";
  EXPECT_EQ(used->Settings.at(0).Id, 2u);
}

TEST_F(TaskMain, LooksGood) {
  ui.Receive(PROTO_TASKMAINLINE::TSM_TASKMAINLINE_LIST{
      .task = {{.taskstdid = 2, .progress = {{.conditionid = 102, .progressval = 1}}}}});
  ui.Pictures("tasks", [this] { Open(); });
  ui.Pictures("follow_up", [this] {
    Open(std::int32_t(ETaskType::Ach));
    ui.Click("TaskItem#2");
  });
  ui.Pictures("challenges", [this] {
    using namespace PROTO_TASKCHALLENGE;
    const auto task = [](std::uint32_t slot, std::uint32_t id, std::uint32_t status, std::uint32_t condition) {
      // The full name is needed because PROTO_TASKDAILY, which is in use here too, also has an
      // stTask.
      return PROTO_TASKCHALLENGE::stTask{
          .taskstdid = id, .status = status, .progress = {{.conditionid = condition, .progressval = 2}}, .idx = slot};
    };
    // The slots arrive as 3, 1, 2 and each task has another status, so one picture covers a
    // claimed, a running and a claimable challenge in a message that isn't sorted by slot.
    ui.Receive(TSM_TASKCHALLENGE_LIST{.task = {task(3, 24, 2, 5058), task(1, 11, 0, 5045), task(2, 7, 1, 5041)},
                                      .refresh_count = 1,
                                      .total_count = 4});
    UISubsystem::PushUIPlugin<TaskChallengeUILogic>();
  });
  ui.Pictures("achievements", [this] { Open(ETaskType::Ach); });
}

}  // namespace task_main_test
