#include "state/activities/tasks/MainLineTasks.h"

#include "net/wait/SendOnce.h"
#include "protocol/PROTO_TASKMAINLINE.h"

void MainLineTasks::OnMainLineTaskGetAward(std::uint32_t taskID, bool isShow) {
  SendOnce(PROTO_TASKMAINLINE::TCM_TASKMAINLINE_GETREWARD{.taskstdid = taskID, .show = isShow});
}
