/*
 * Connects daily tasks and achievements to the network: requests go out here, and the table at the
 * end assigns each server message its handler. Handlers that take over data store it before they
 * notify, so listeners read the new state. Refusals go to Services, and for daily tasks also to
 * DailyTasks::Refused.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASKACH.h"
#include "protocol/PROTO_TASKDAILY.h"
#include "state/activities/tasks/Achievements.h"
#include "state/activities/tasks/DailyTasks.h"
#include "state/activities/tasks/TaskDataManager.h"
#include "state/activities/tasks/TaskRequests.h"

#include <algorithm>

using namespace PROTO_TASKDAILY;
using namespace PROTO_TASKACH;

// ---- requests

void DepotStageEvent::SendToServerTaskDailyGetProgressReward(std::uint32_t box) {
  NetSubsystem::Send(TCM_GET_PROGRESS_REWARD{.reward_id = box});
}
void DepotStageEvent::SendToServerTaskAchGetData() {
  NetSubsystem::Send(PROTO_CMD_TYPE::CMD_TYPE_TASKACH, CM_TASKACH_DATA);
}

// ---- server messages

namespace {

void ReceiveTaskDaily(const TSM_TASKDAILY_LIST& message) { DailyTasks::Ins().Receive(message); }
// Merged without DailyTasks::Receive, so these ids don't count when that decides whether a new day
// has begun.
void ReceivePassDaily(const TSM_TASKBATTLEPASS_LIST& message) { DailyTasks::Ins().daily.Merge(message.task); }
void ReceiveTaskDailyUpdate(const TSM_TASKDAILY_UPDATE& message) { DailyTasks::Ins().daily.Update(*message.task); }
void ReceiveTaskDailyProgressReward(const TSM_SEND_PROGRESS_REWARD& message) {
  TaskDataManager::Ins().TaskDailyProgressRewardData = message;
  TaskDataManager::Ins().OnRefreshTaskProgress();
}

void ReceiveTaskAch(const TSM_TASKACH_REWARD_LIST& message) {
  Achievements& all = Achievements::Ins();
  // The ids are added to the known ones. Skipping duplicates keeps each at its first position, on
  // which the order of Achievements::Finished depends.
  for (const std::uint32_t id : message.ach_list)
    if (!std::ranges::count(all.rewarded, id)) all.rewarded.push_back(id);
  all.changed();
}
void ReceiveTaskAchData(const TSM_TASKACH_DATA& message) {
  Achievements& all = Achievements::Ins();
  // The message replaces all counters: a condition that it leaves out reads as 0 afterwards.
  all.reached.clear();
  for (const EACH_DATA& one : message.data_list) all.reached[one.data_id] = one.data_value;
  all.changed();
}

template <class Error> void ReceiveTaskError(const Error& received) { Services::Ins().ShowRefusal(received.error); }
void ReceiveTaskDailyError(const TSM_TASKDAILY_ERROR& received) {
  ReceiveTaskError(received);
  // No task id is passed on, so Refused goes by `claimed`, the task asked for last.
  DailyTasks::Ins().Refused();
}

}  // namespace

std::span<const StageMessage> TaskMessages() {
  constexpr auto kDaily = PROTO_CMD_TYPE::CMD_TYPE_TASKDAILY;
  constexpr auto kAch = PROTO_CMD_TYPE::CMD_TYPE_TASKACH;
  static constexpr StageMessage kMessages[] = {
      {kDaily, SM_TASKDAILY_LIST, HandledBy<ReceiveTaskDaily>},
      {kDaily, SM_TASKDAILY_UPDATE, HandledBy<ReceiveTaskDailyUpdate>},
      {kDaily, SM_SEND_PROGRESS_REWARD, HandledBy<ReceiveTaskDailyProgressReward>},
      {kDaily, SM_TASKBATTLEPASS_LIST, HandledBy<ReceivePassDaily>},
      {kDaily, SM_TASKDAILY_ERROR, HandledBy<ReceiveTaskDailyError>},
      {kAch, SM_TASKACH_REWARD_LIST, HandledBy<ReceiveTaskAch>},
      {kAch, SM_TASKACH_DATA, HandledBy<ReceiveTaskAchData>},
      {kAch, SM_TASKACH_ERROR, HandledBy<ReceiveTaskError<TSM_TASKACH_ERROR>>},
  };
  return kMessages;
}
