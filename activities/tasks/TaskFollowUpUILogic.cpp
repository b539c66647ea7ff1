/*
 * Shows one achievement on top and its next steps in a list below, where a tap on a step moves it
 * to the top. ReloadDatas describes whatever Choose has set last, and does nothing if that id has
 * no row. The top row and the list share one claim callback and one wait.
 */
#include "activities/tasks/TaskFollowUpUILogic.h"

#include "platform/journal/PlayerReports.h"
#include "protocol/PROTO_TASKACH.h"
#include "state/activities/tasks/Achievements.h"
#include "tables/rows_task.h"
#include "tables/store.h"

#include <utility>

using namespace PROTO_TASKACH;

void TaskFollowUpUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("SelectedTaskItem", mSelectedTaskItem);
  need("Following", mTasks);
  mTasks.OnClaim = {*this, [this](std::uint32_t achievement) {
                      PlayerReports::TaskClaimed(PlayerReports::Achievement, achievement);
                      mTasks.wait.Send(TCM_TASKACH_GETREWARD{.ach_id = achievement});
                    }};
  mSelectedTaskItem->OnClaim = mTasks.OnClaim;
  mTasks.wait.Holds(mSelectedTaskItem->ClaimButton());
  mTasks.OnMore = {*this, [this](std::uint32_t achievement) {
                     // Choose also clears mWaits, so the old achievement's waiting reward can't
                     // make the new one's rewards fly.
                     Choose(achievement);
                     ReloadDatas();
                     mTasks.EnterOneByOne();
                   }};
}

void TaskFollowUpUILogic::ShowUI(const Param& param) {
  Listen(Achievements::Ins().changed, &TaskFollowUpUILogic::ReloadDatas);
  UpdateScrollViewReposition("Following");  // also for the achievement that was shown last
  Screen::ShowUI(param);
  mTasks.EnterOneByOne();
}

void TaskFollowUpUILogic::ReloadDatas() {
  const Achievements& all = Achievements::Ins();
  const auto* chosen = GetMetaData<StdTaskAch>(mStdID);
  if (!chosen) return;
  TaskData now = all.Describe(*chosen);
  // Rewards fly only on the step from waiting to claimed. An achievement that was already claimed
  // when chosen finds false here.
  if (std::exchange(mWaits, now.status == kTaskWaits) && now.status == kTaskClaimed) mSelectedTaskItem->FlyRewards({});
  mSelectedTaskItem->ReloadDatas(std::move(now));
  std::vector<TaskData> following;
  for (const StdTaskAch* next : all.Following(*chosen)) {
    // Marks the previous step when another one comes, so with three steps the first two are marked
    // and the last isn't.
    if (!following.empty()) following.back().more = true;  // a tap shows it on top, with its own next steps
    following.push_back(all.Describe(*next));
  }
  mTasks.Show(std::move(following), mStdID);
}
