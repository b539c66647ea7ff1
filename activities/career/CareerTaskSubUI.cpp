/*
 * Merges the daily and weekly tasks of the career's pass into one list and sends the claims for
 * their rewards. Events of the pass and its tasks trigger the redraw, so claiming doesn't change
 * the list by itself.
 */
#include "activities/career/CareerTaskSubUI.h"

#include "platform/journal/PlayerReports.h"
#include "protocol/PROTO_CAREER.h"
#include "protocol/PROTO_TASK_BATTLEPASS.h"
#include "state/activities/pass/BattlePassManager.h"
#include "tables/rows_task.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"

#include <algorithm>

void CareerTaskSubUI::LoadResource() {
  ClosesWith("CloseButton", &CareerTaskSubUI::CloseScreen);
  need("TaskSub", mTasks);
  mTasks.OnClaim = {this, &CareerTaskSubUI::ClaimTask};
}

void CareerTaskSubUI::ShowUI(const Param& param) {
  Listen(BattlePassEvents::Ins().OnReceiveBPRewardUpdate, &CareerTaskSubUI::ReloadDatas);  // honour opens tasks
  Listen(BattlePassManager::Of(PassKind::Career).Tasks.tasks.changed, &CareerTaskSubUI::ReloadDatas);
  Screen::ShowUI(param);
  UpdateScrollViewReposition("TaskSub");
}

void CareerTaskSubUI::ReloadDatas() {
  const BattlePassManager& pass = BattlePassManager::Of(PassKind::Career);
  std::vector<TaskData> tasks;
  // The second argument is built from the type: a type of 2 would ask for 201.
  for (const auto type : {EBattlePassTaskType::NDaily, EBattlePassTaskType::DDaily})
    std::ranges::move(pass.Tasks.GetTaskList(pass.Kind, int(type) * 100 + 1, pass.BattlePassHonorUnlock),
                      std::back_inserter(tasks));
  // Orders by id across both types, so daily and weekly tasks can mix.
  std::ranges::sort(tasks, {}, &TaskData::id);
  mTasks.Show(std::move(tasks));
}

void CareerTaskSubUI::ClaimTask(std::uint32_t task) {
  const auto* row = GetMetaData<StdRecordTask>(task);
  // Types are reported one higher, which leaves 0 for a task without a table row.
  PlayerReports::TaskClaimed(row ? row->BattlePassTaskType + 1 : 0, task);
  mTasks.wait.Send(PROTO_CAREER::TCM_CAREER_TASK_REWARD{.TaskID = task});
}

void CareerTaskSubUI::CloseScreen() { UISubsystem::CloseUI(GetRootOwner()); }
