// The tasks that battles show: of the day, and of the peak challenge.
#include "activities/challenge/ChallengeActivityManger.h"
#include "activities/challenge/TaskChallenges.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "widgets/UIHelper.h"

#include <algorithm>

using namespace PROTO_TASKCHALLENGE;
using PROTO_PEAK_CHALLENGE::TSM_ACTIVITY_INFO, PROTO_PEAK_CHALLENGE::TSM_TASK_CURRENT_TASK,
    PROTO_PEAK_CHALLENGE::TSM_TASK_UPDATE_PROGRESS;

namespace {

// A template, because the list and the count message are different types with the same three
// fields. The signal comes after all three are stored, so listeners never see a mix of old and new
// counts.
void TakeCounts(const auto& told) {
  TaskChallenges& all = TaskChallenges::Ins();
  all.paid = told.refresh_count, all.free = told.free_count, all.left = told.total_count;
  all.changed();
}
// Replaces all tasks, so an empty list clears them. Sorting by idx makes the order independent of
// the message, and TakeCounts comes last because it signals the change for tasks and counts
// together.
void OnReceiveTaskChallengeList(const TSM_TASKCHALLENGE_LIST& list) {
  auto& tasks = TaskChallenges::Ins().tasks;
  tasks.assign(list.task.begin(), list.task.end());
  std::ranges::sort(tasks, {}, &stTask::idx);
  TakeCounts(list);
}
// Finds the task by its slot and replaces it whole, so an exchanged challenge takes the place of
// the old one and the list stays sorted. A slot that is not in the list alters no task, yet
// listeners are still called.
void OnReceiveTaskChallengeUpdate(const TSM_TASKCHALLENGE_UPDATE& update) {
  for (stTask& task : TaskChallenges::Ins().tasks)
    if (task.idx == update.task->idx) task = *update.task;
  TaskChallenges::Ins().changed();
}

void ReceiveChallengeInfo(const TSM_ACTIVITY_INFO& info) { ChallengeActivityManger::Ins().Take(info); }
void ReceiveCurrentTask(const TSM_TASK_CURRENT_TASK& current) {
  ChallengeActivityManger::Ins().CurrentTaskID = current.TaskID;
}
// Matches first the task, then each condition by its id. The message carries totals that
// overwrite: 3 followed by a message with 5 becomes 5, not 8. Conditions that it leaves out keep
// their value, and ones that the task lacks are ignored.
void ReceiveTaskProgress(const TSM_TASK_UPDATE_PROGRESS& update) {
  for (auto& task : ChallengeActivityManger::Ins().AllTaskList)
    if (task.TaskID == update.TaskID)
      for (auto& condition : task.Progress)
        for (const auto& now : update.Progress)
          if (condition.ConditionID == now.ConditionID) condition.Progress = now.Progress;
}

constexpr auto kDaily = PROTO_CMD_TYPE::CMD_TYPE_TASKCHALLENGE;
constexpr auto kPeak = PROTO_CMD_TYPE::CMD_TYPE_PEAKCHALLENGE;
// Pairs each command type and message id with its handler. The lambda for the counts names the
// message type, which the template TakeCounts could not settle by itself.
constexpr StageMessage kMessages[] = {
    {kDaily, SM_TASKCHALLENGE_LIST, Told<OnReceiveTaskChallengeList>},
    {kDaily, SM_TASKCHALLENGE_UPDATE, Told<OnReceiveTaskChallengeUpdate>},
    {kDaily, SM_TASKCHALLENGE_UPDATE_COUNT, [](const TSM_TASKCHALLENGE_UPDATE_COUNT& told) { TakeCounts(told); }},
    {kDaily, SM_TASKCHALLENGE_ERROR,
     [](const TSM_TASKCHALLENGE_ERROR& refused) { UIHelper::ShowSvrReceiveErrorMsg(refused.error); }},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_ACTIVITY_INFO, Told<ReceiveChallengeInfo>},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_TASK_CURRENT_TASK, Told<ReceiveCurrentTask>},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_TASK_UPDATE_PROGRESS, Told<ReceiveTaskProgress>},
};

}  // namespace

// The span refers to a table with static lifetime, so callers may keep it.
std::span<const StageMessage> TaskChallengeMessages() { return kMessages; }
