#include "widgets/tasks/TaskSubUI.h"

#include "engine/ui/layout.h"
#include "engine/ui/scroll/scroll_view.h"
#include "protocol/PROTO_ARMYBATTLE.h"
#include "state/activities/tasks/TaskLog.h"
#include "tests/rig/PlayerRig.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/currency/TrailingUILogic.h"
#include "widgets/jumps/QuickUIData.h"

#include <gtest/gtest.h>

namespace {

using PROTO_ARMYBATTLE::stTask;

struct TaskList : testing::Test {
  PlayerRig ui;
  TaskSubUI tasks;
  std::vector<std::uint32_t> claimed;

  void Make() {
    engine::Module<engine::Layouts>().Put("Test", R"(Test col fill
  Bar   CurrencyBar
  Tasks TaskSubUI fill stretch
)");
    const auto root = ui.Make("Test");
    bar = std::make_unique<PlayerCurrencyUI>(root->Child(0));
    bar->ReloadDatas({PROTO_ITEMPACK::CurrencyType_Silver});
    tasks.Take(root->Child(1));
    tasks.OnClaim = [this](std::uint32_t id) { claimed.push_back(id); };
  }
  std::unique_ptr<PlayerCurrencyUI> bar;

  static TaskData Task(std::uint32_t id, std::uint32_t status, std::int64_t reached = 1) {
    return {.id = id,
            .name = "Task " + std::to_string(id),
            .text = "Destroy vehicles",
            .status = status,
            .reached = reached,
            .needed = 8,
            .points = 10,
            .rewards = {{2002, 4000}, {1001, 3}}};
  }
  std::string Order(int rows) {
    std::string order;
    for (int i = 1; i <= rows; ++i) {
      const std::string row = "TaskItem#" + std::to_string(i) + "/TaskName";
      order += ui.Shown(row) ? ui.Text(row).substr(5) : "-";
    }
    return order;
  }
};

TEST_F(TaskList, ClaimableTasksComeFirstAndSlideOutOnceClaimed) {
  Make();
  tasks.Show({Task(1, kTaskRuns), Task(2, kTaskClaimed), Task(3, kTaskWaits, 8), Task(4, kTaskRuns)});
  ui.Step(0.1);
  EXPECT_EQ(Order(4), "3142");
  EXPECT_EQ(ui.Text("TaskItem#2/Process"), "1/8");
  EXPECT_FALSE(ui.Shown("TaskItem#2/GetButton") || ui.Shown("TaskItem#4/GetButton"));
  EXPECT_EQ(ui.Text("TaskItem#2/GetButtonLabel") + ", " + ui.Text("TaskItem#4/GetButtonLabel"), "Not yet, Claimed");
  ui.Click("TaskItem#1/GetButton");
  EXPECT_EQ(claimed, std::vector<std::uint32_t>{3});
  const auto shines = [this] { return bool(ui.Find("TaskItem#1/razi_ui_ActivityFrame_lingqu")); };
  EXPECT_TRUE(shines());
  tasks.Show({Task(1, kTaskRuns, 2), Task(2, kTaskClaimed), Task(3, kTaskClaimed, 8), Task(4, kTaskRuns)});
  ui.Step(0.05);
  EXPECT_EQ(Order(4), "3142") << "the claimed task slides out first";
  ui.Step(0.5);
  EXPECT_EQ(Order(4), "1423");
  EXPECT_FALSE(shines()) << "these rewards haven't been claimed";
  EXPECT_EQ(ui.Text("TaskItem#1/Process"), "2/8");
  tasks.Show({Task(8, kTaskWaits), Task(9, kTaskRuns)});
  ui.Step(0.02);
  EXPECT_EQ(Order(3), "89-") << "another list is shown without an animation";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(TaskList, OnlyClaimedRewardsFly) {
  Make();
  const auto flies = [this] {
    ui.Step(0.05);
    const bool flew = bool(ui.Find("razi_ui_TaskFrame_huobituowei_chaopiao"));  // silver
    TrailingUILogic::StopTrailingAnimation();
    return flew;
  };
  constexpr int kToday = 0, kAchievements = 1;
  tasks.Show({Task(11, kTaskWaits), Task(12, kTaskWaits)}, kToday);
  tasks.Show({Task(11, kTaskRuns), Task(21, kTaskRuns)}, kAchievements);
  EXPECT_FALSE(flies()) << "another tab";
  tasks.Show({Task(11, kTaskWaits), Task(12, kTaskWaits)}, kToday);
  tasks.Show({Task(12, kTaskRuns), Task(13, kTaskRuns)}, kToday);
  EXPECT_FALSE(flies()) << "a new day, in which the first one is gone";
  tasks.Show({Task(13, kTaskWaits)}, kToday);
  ui.Step(0.1);
  ui.Click("TaskItem#1/GetButton");
  const auto list = ui.Find("Tasks");
  list->SetActive(false);
  list->SetActive(true);
  tasks.Show({Task(13, kTaskClaimed)}, kToday);
  EXPECT_FALSE(flies()) << "they came while the player was elsewhere";
  tasks.Show({Task(11, kTaskWaits), Task(12, kTaskRuns)}, kToday);
  ui.Step(0.1);
  ui.Click("TaskItem#1/GetButton");
  tasks.Show({Task(11, kTaskWaits), Task(12, kTaskRuns, 2)}, kToday);
  EXPECT_FALSE(flies()) << "not answered yet";
  tasks.Show({Task(12, kTaskRuns, 2)}, kToday);
  EXPECT_TRUE(flies());
}

TEST_F(TaskList, StaysWhereThePlayerReads) {
  Make();
  std::vector<TaskData> all;
  for (std::uint32_t id = 1; id <= 30; ++id) all.push_back(Task(id, kTaskRuns));
  const auto shownAt = [&] {
    tasks.Show(all);
    ui.Step(0.1);
    return ui.Find("Tasks")->Get<engine::ScrollView>()->Offset().y;
  };
  ASSERT_EQ(shownAt(), 0);
  ui.Find("Tasks")->Get<engine::ScrollView>()->SetOffset({0, 500});
  all[3].reached = 2;
  EXPECT_EQ(shownAt(), 500);
  all.erase(all.begin() + 20);
  EXPECT_EQ(shownAt(), 500) << "one was claimed elsewhere";
}

TEST_F(TaskList, ATaskOpensItsScreenOrShowsWhatUnlocksIt) {
  Make();
  TaskData leads = Task(1, kTaskRuns), locked = Task(2, kTaskWaits);
  leads.jump = QUI_Storage;
  locked.locked = "From rank 7 on";
  tasks.Show({leads, locked});
  ui.Step(0.1);
  EXPECT_TRUE(ui.Shown("TaskItem#1/GotoButton"));
  EXPECT_FALSE(ui.Shown("TaskItem#2/GetButton") || ui.Shown("TaskItem#2/GotoButton"));
  EXPECT_EQ(ui.Text("TaskItem#2/GetButtonLabel"), "From rank 7 on");
}

TEST_F(TaskList, ALogStoresTheServersUpdates) {
  TaskLog log;
  int changes = 0;
  log.changed = [&] { ++changes; };
  log.Replace(std::vector<stTask>{
      {.taskstdid = 1, .progress = {{.conditionid = 1161, .progressval = 1}, {.conditionid = 1163, .progressval = 20}}},
      {.taskstdid = 2, .status = 2}});
  EXPECT_FALSE(log.Waits());
  const TaskData row = log.Fill({.id = 1, .name = "Fight"});
  EXPECT_EQ(row.name, "Fight");
  EXPECT_EQ(row.reached, 8) << "progress must not exceed what a condition needs";
  EXPECT_EQ(row.needed, 8);
  log.Update(stTask{.taskstdid = 1, .status = 1});
  EXPECT_TRUE(log.Waits());
  EXPECT_EQ(log.Fill({.id = 1}).reached, 8);
  log.Update(stTask{.taskstdid = 1, .progress = {{.conditionid = 1161, .progressval = 1}}});
  EXPECT_EQ(log.Fill({.id = 1}).needed, 8) << "the other condition hasn't changed";
  log.Update(stTask{.taskstdid = 3, .progress = {{.conditionid = 1161, .progressval = 1}}});
  const TaskData half = log.Fill({.id = 3}, {1161, 1163});
  EXPECT_EQ(half.reached, 0) << "nothing has been done yet for the other condition";
  EXPECT_EQ(half.needed, 8);
  log.Update(stTask{.taskstdid = 1});
  EXPECT_EQ(log.Fill({.id = 1}, 1163).reached, 0) << "it has begun anew";
  EXPECT_GT(log.Fill({.id = 1}).needed, 0) << "and asks for the same";
  log.Replace(std::vector<stTask>{{.taskstdid = 2, .status = 2}});
  EXPECT_FALSE(log.Waits()) << "tasks that aren't in the new list are removed";
  EXPECT_EQ(log.StatusOf(1), kTaskRuns);
  EXPECT_EQ(changes, 6);
}

}  // namespace
