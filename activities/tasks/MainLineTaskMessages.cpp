/*
 * Sends the claim for a main-line task and keeps the list of these tasks in step with the server.
 * A full list replaces the stored one, an update changes single tasks, and both then tell the
 * listeners. A refusal only shows its error.
 */
#include "activities/tasks/MainLineTasks.h"
#include "core/stage/IStageEventProcessor.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "widgets/UIHelper.h"

#include <algorithm>

using namespace PROTO_TASKMAINLINE;

void MainLineTasks::OnMainLineTaskGetAward(std::uint32_t taskID) {
  NetSubsystem::Send(TCM_TASKMAINLINE_GETREWARD{.taskstdid = taskID, .show = 1});
}

namespace {

void ReceiveList(const TSM_TASKMAINLINE_LIST& all) {
  MainLineTasks::Ins().list = all.task;
  MainLineTasks::Ins().OnReceiveMainLineData();
}
void ReceiveUpdate(const TSM_TASKMAINLINE_UPDATE& changed) {
  MainLineTasks& tasks = MainLineTasks::Ins();
  for (const stMainTask& task : changed.task) {
    // Known tasks are overwritten in place and keep their position, new ones go to the end, and
    // those that the update doesn't mention stay.
    const auto old = std::ranges::find(tasks.list, task.taskstdid, &stMainTask::taskstdid);
    if (old == tasks.list.end())
      tasks.list.push_back(task);
    else
      *old = task;
  }
  // Called once after the loop, so listeners see the whole update.
  tasks.OnReceiveMainLineData();
}
void ReceiveError(const TSM_TASKMAINLINE_ERROR& refused) { UIHelper::ShowSvrReceiveErrorMsg(refused.error); }

}  // namespace

std::span<const StageMessage> MainLineTaskMessages() {
  constexpr auto kTasks = PROTO_CMD_TYPE::CMD_TYPE_TASKMAINLINE;
  static constexpr StageMessage kMessages[] = {{kTasks, SM_TASKMAINLINE_LIST, Told<ReceiveList>},
                                               {kTasks, SM_TASKMAINLINE_UPDATE, Told<ReceiveUpdate>},
                                               {kTasks, SM_TASKMAINLINE_ERROR, Told<ReceiveError>}};
  return kMessages;
}
