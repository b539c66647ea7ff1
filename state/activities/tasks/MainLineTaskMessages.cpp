/*
 * Feeds the main-line task log from the server: lists and updates both replace it as a whole, and
 * a refusal is shown without touching it.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASKMAINLINE.h"
#include "state/activities/tasks/MainLineTasks.h"

using namespace PROTO_TASKMAINLINE;

namespace {

// An update replaces the log too: merged, a new task would be added behind the old one, and
// MainLineTasks::Now looks at the front.
template <class List> void Receive(const List& received) { MainLineTasks::Ins().tasks.Replace(received.task); }
void ReceiveError(const TSM_TASKMAINLINE_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }

}  // namespace

std::span<const StageMessage> MainLineTaskMessages() {
  constexpr auto kTasks = PROTO_CMD_TYPE::CMD_TYPE_TASKMAINLINE;
  static constexpr StageMessage kMessages[] = {
      {kTasks, SM_TASKMAINLINE_LIST, HandledBy<Receive<TSM_TASKMAINLINE_LIST>>},
      {kTasks, SM_TASKMAINLINE_UPDATE, HandledBy<Receive<TSM_TASKMAINLINE_UPDATE>>},
      {kTasks, SM_TASKMAINLINE_ERROR, HandledBy<ReceiveError>}};
  return kMessages;
}
