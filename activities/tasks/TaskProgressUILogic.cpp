/*
 * Shows the daily and the weekly reward bar and requests the box that a player taps. Both bars are
 * redrawn together whenever the progress changes.
 */
#include "activities/tasks/TaskProgressUILogic.h"

#include "state/activities/tasks/TaskRequests.h"

void TaskProgressUILogic::LoadResource() {
  need("DailyTaskProgress", mDaily);
  need("WeekTaskProgress", mWeekly);
  // The callback copies the pointer to the member, not the loop variable, which is gone by the
  // time of a tap. Each bar thus waits for its own request.
  for (RewardBar* bar : {&mDaily, &mWeekly})
    bar->OnClaim = {*this, [bar](std::uint32_t box) {
                      bar->wait.Around([&] { DepotStageEvent::SendToServerTaskDailyGetProgressReward(box); });
                    }};
}

void TaskProgressUILogic::ShowUI(const Param& param) {
  Listen(TaskDataManager::Ins().OnRefreshTaskProgress, &TaskProgressUILogic::ReloadDatas);
  Screen::ShowUI(param);
}

void TaskProgressUILogic::ReloadDatas() {
  const TaskDataManager& progress = TaskDataManager::Ins();
  for (const auto& [type, bar] : {std::pair(ProgressType::E_Daily, &mDaily), {ProgressType::E_Week, &mWeekly}})
    bar->Show(progress.BoxesOf(type), progress.CurrentActiveValue(type));
}

Ref<engine::Node> TaskProgressUILogic::GetTaskProgressIconTrans(ProgressType type) const {
  // Other types have no bar here and give null.
  return type == ProgressType::E_Week    ? mWeekly.ValueIcon()
         : type == ProgressType::E_Daily ? mDaily.ValueIcon()
                                         : nullptr;
}
