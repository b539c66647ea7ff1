/*
 * Registers the two task buttons, one in the menu and one among the events. Their marks are given
 * as functions that read the stores when called, so no state has to be kept up to date here.
 */
#include "lobby/main/MainEntrances.h"
#include "state/activities/challenge/TaskChallenges.h"
#include "state/activities/tasks/Achievements.h"
#include "state/activities/tasks/DailyTasks.h"
#include "state/activities/tasks/MainLineTasks.h"
#include "state/activities/tasks/TaskDataManager.h"
#include "state/activities/tasks/TaskRequests.h"
#include "state/lobby/SettingDatas.h"

class TaskChallengeUILogic;
class TaskMainUILogic;

namespace {

// TaskMainUILogic::ShowUI sets this setting, but only when a main-line reward waits at that
// moment. A player who looked in earlier still counts as new.
bool IsNew() { return !SettingDatas::Ins().UsedCustomSetting(SettingDatas::Type_Task_Use); }

}  // namespace

void TaskEntrance(MainEntrances& main) {
  main.Add({.name = "TaskButton",
            .place = MainPlace::Menu,
            .order = 10,
            .text = "ID_Task",
            .function = FunctionType::AchievementTask,
            .locks = {FunctionType::MainLineTask},
            .open = Opens<TaskMainUILogic>(),
            .red =
                [] {
                  // The same four sources light the tabs inside TaskMainUILogic. A new source
                  // belongs in both places, or the button and the tabs disagree.
                  return DailyTasks::Ins().IsHaveTaskDailyReward() || Achievements::Ins().IsHaveTaskAchReward() ||
                         MainLineTasks::Ins().tasks.Waits() || TaskDataManager::Ins().IsHaveCanGetBox();
                },
            .beckons = [] { return MainLineTasks::Ins().tasks.Waits() && IsNew(); },
            .ask = DepotStageEvent::SendToServerTaskAchGetData});
  main.Add({.name = "TaskChallengeButton",
            .place = MainPlace::Events,
            .order = 10,
            .text = "ID_TaskChallenge_Title",
            .function = FunctionType::TaskChallenge,
            .open = Opens<TaskChallengeUILogic>(),
            .red = [] { return int(TaskChallenges::Ins().Waits()); },
            .page = 21});
}
