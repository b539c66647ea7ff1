/*
 * Sends a reward claim through the caller's AnswerWait; the log is left to the server's messages.
 */
#include "state/activities/tasks/MainLineTasks.h"

#include "net/wait/AnswerWait.h"
#include "protocol/PROTO_TASKMAINLINE.h"

using namespace PROTO_TASKMAINLINE;

void MainLineTasks::OnMainLineTaskGetAward(AnswerWait& wait, std::uint32_t taskID, bool isShow) {
  wait.Send(TCM_TASKMAINLINE_GETREWARD{.taskstdid = taskID, .show = isShow});
}
