// Server messages about the tasks that battles show: the daily ones, and the peak challenge's.
#include "base/Format.h"
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "core/util/TimeText.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/challenge/ChallengeActivityManger.h"
#include "state/activities/challenge/TaskChallenges.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>

using namespace PROTO_TASKCHALLENGE;
using PROTO_PEAK_CHALLENGE::TSM_ACTIVITY_INFO, PROTO_PEAK_CHALLENGE::TSM_TASK_CURRENT_TASK,
    PROTO_PEAK_CHALLENGE::TSM_TASK_UPDATE_PROGRESS;

namespace {

// Serves both the full list and the message with the counts alone, as both carry the same three
// fields. It ends with changed(), so a caller has to store everything else before it calls this.
void TakeCounts(const auto& message) {
  TaskChallenges& all = TaskChallenges::Ins();
  all.paid = message.refresh_count;
  all.free = message.free_count;
  all.left = message.total_count;
  all.changed();
}
void OnReceiveTaskChallengeList(const TSM_TASKCHALLENGE_LIST& list) {
  auto& tasks = TaskChallenges::Ins().tasks;
  tasks.assign(list.task.begin(), list.task.end());
  // The list may come in any order, but tasks is kept by slot. Updates replace a task at its
  // position by the same idx, so they need no new sort.
  std::ranges::sort(tasks, {}, &stTask::idx);
  TakeCounts(list);
}
void OnReceiveTaskChallengeUpdate(const TSM_TASKCHALLENGE_UPDATE& update) {
  // An update for a slot that isn't in the list alters no task, though the listeners are still
  // called.
  for (stTask& task : TaskChallenges::Ins().tasks)
    if (task.idx == update.task->idx) task = *update.task;
  TaskChallenges::Ins().changed();
}

// The message's type selects the overload of Take, so this one template covers the info, progress,
// status and lease order messages.
template <class T> void TakePeak(const T& message) { ChallengeActivityManger::Ins().Take(message); }
void ReceiveCurrentTask(const TSM_TASK_CURRENT_TASK& current) {
  ChallengeActivityManger::Ins().CurrentTaskID = current.TaskID;
  ChallengeActivityManger::Ins().changed();
}
void ReceiveTempVehicle(const PROTO_PEAK_CHALLENGE::TSM_CM_GET_TMP_VEHICLE_OK& lent) {
  // All three fields are set before changed() and onLent run, so that listeners see the complete
  // trial.
  ChallengeActivityManger::Ins().LimitTmpVehicleGeted = true;
  ChallengeActivityManger::Ins().TrialVehicle = lent.VehicleID;
  ChallengeActivityManger::Ins().TrialSeconds = lent.Time;
  ChallengeActivityManger::Ins().changed();
  // A listener in onLent takes over the announcement, and the toast below is left out.
  if (ChallengeActivityManger::Ins().onLent) return ChallengeActivityManger::Ins().onLent(lent.VehicleID);
  // A vehicle without a row in the tables has no name to show: the trial is recorded all the same,
  // only the toast is missing.
  const auto* vehicle = GetMetaData<StdVehicle>(lent.VehicleID);
  if (vehicle)
    Services::Ins().Toast(Format(L("ID_TopChanllgeLimitReciveTip"), L(vehicle->name),
                                 GameUtil::FormatTimerToStringEx1(lent.Time, false)));
}
void ReceiveBoughtVehicle(const PROTO_PEAK_CHALLENGE::TSM_BUY_VEHICLE& bought) {
  // The flag is copied from the message and not just set, so the server can also take it back.
  ChallengeActivityManger::Ins().IsGetVehicled = bought.VehicleGetted;
  ChallengeActivityManger::Ins().changed();
}

constexpr auto kDaily = PROTO_CMD_TYPE::CMD_TYPE_TASKCHALLENGE;
constexpr auto kPeak = PROTO_CMD_TYPE::CMD_TYPE_PEAKCHALLENGE;
// Each row ties an area and a message number to its handler. The area is part of the key because
// the two protocols number their messages independently.
constexpr StageMessage kMessages[] = {
    {kDaily, SM_TASKCHALLENGE_LIST, HandledBy<OnReceiveTaskChallengeList>},
    {kDaily, SM_TASKCHALLENGE_UPDATE, HandledBy<OnReceiveTaskChallengeUpdate>},
    {kDaily, SM_TASKCHALLENGE_UPDATE_COUNT, [](const TSM_TASKCHALLENGE_UPDATE_COUNT& message) { TakeCounts(message); }},
    {kDaily, SM_TASKCHALLENGE_ERROR,
     [](const TSM_TASKCHALLENGE_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_ACTIVITY_INFO, HandledBy<TakePeak<TSM_ACTIVITY_INFO>>},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_TASK_CURRENT_TASK, HandledBy<ReceiveCurrentTask>},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_TASK_UPDATE_PROGRESS, HandledBy<TakePeak<TSM_TASK_UPDATE_PROGRESS>>},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_TASK_UPDATE_STATUS,
     HandledBy<TakePeak<PROTO_PEAK_CHALLENGE::TSM_TASK_UPDATE_STATUS>>},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_LEASE_ORDER_CHG, HandledBy<TakePeak<PROTO_PEAK_CHALLENGE::TSM_LEASE_ORDER_CHG>>},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_CM_GET_TMP_VEHICLE_OK, HandledBy<ReceiveTempVehicle>},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_BUY_VEHICLE, HandledBy<ReceiveBoughtVehicle>},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_CLOSE,
     [](const MessageObject&) {
       // Only the flag changes here; times, tasks and lease orders keep their last values.
       ChallengeActivityManger::Ins().closed = true;
       ChallengeActivityManger::Ins().changed();
     }},
    {kPeak, PROTO_PEAK_CHALLENGE::SM_ERROR,
     [](const PROTO_PEAK_CHALLENGE::TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.Err); }},
};

}  // namespace

// The span refers to the array above, which lives as long as the program, so callers may keep it.
std::span<const StageMessage> TaskChallengeMessages() { return kMessages; }
