// Server messages about the season's passes.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASK_BATTLEPASS.h"
#include "state/activities/pass/BattlePassManager.h"

namespace {

// A full record replaces the whole state of the pass. It notes no news and reports no rise, so a
// level reached before login isn't celebrated.
template <PassKind kKind, class Record> void ReceivePass(const Record& message) {
  BattlePassManager::Of(kKind).Init(message);
  BattlePassEvents::Ins().OnReceiveBPRewardUpdate();
}
template <PassKind kKind, class Record> void ReceivePassUpdate(const Record& message) {
  BattlePassManager& pass = BattlePassManager::Of(kKind);
  // Must be read before Update, which overwrites the level. A rise from 3 to 5 reports 2; the
  // comparison below keeps the unsigned difference from wrapping when a new season starts at a
  // lower level.
  const std::uint32_t before = pass.BattlePassLevel;
  pass.Update(message);
  BattlePassEvents::Ins().OnReceiveBPRewardUpdate();
  if (pass.BattlePassLevel > before) BattlePassEvents::Ins().OnReceiveBPLevelUpdate(pass.BattlePassLevel - before);
}

void ReceivePassTasks(const PROTO_BATTLEPASS::TSM_TASK_LIST& message) {
  BattlePassTaskManager& manager = BattlePassManager::Of(PassKind::Battle).Tasks;
  // The week is stored before the tasks because GetTaskList filters by it: whoever reads the list
  // once the tasks are replaced needs the new week.
  manager.CurrentTaskWeek = int(message.cur_week);
  manager.OnlineTime = message.online_time;
  manager.tasks.Replace(message.task);
}
void ReceivePassTask(const PROTO_BATTLEPASS::TSM_TASK_UPDATE& message) {
  BattlePassTaskManager& manager = BattlePassManager::Of(PassKind::Battle).Tasks;
  manager.CurrentTaskWeek = int(message.cur_week);
  manager.OnlineTime = message.online_time;
  // The message may carry no task, just a new week or online time. Listeners are then told
  // directly, since no task update takes place.
  if (message.task)
    manager.tasks.Update(*message.task);
  else
    manager.tasks.changed();
}

}  // namespace

std::span<const StageMessage> BattlePassMessages() {
  using namespace PROTO_CMD_TYPE;
  namespace Battle = PROTO_BATTLEPASS;
  namespace Career = PROTO_TASK_BATTLEPASS;
  // Both passes share the two templates, and the arguments choose the pass and the record type.
  // The array is static because the returned span refers to it after the function ends.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_BATTLEPASS, Battle::SM_BATTLEPASS, HandledBy<ReceivePass<PassKind::Battle, Battle::TSM_BATTLEPASS>>},
      {CMD_TYPE_BATTLEPASS, Battle::SM_BATTLEPASS_UPDATE,
       HandledBy<ReceivePassUpdate<PassKind::Battle, Battle::TSM_BATTLEPASS_UPDATE>>},
      {CMD_TYPE_BATTLEPASS, Battle::SM_TASK_LIST, HandledBy<ReceivePassTasks>},
      {CMD_TYPE_BATTLEPASS, Battle::SM_TASK_UPDATE, HandledBy<ReceivePassTask>},
      {CMD_TYPE_BATTLEPASS, Battle::SM_ERROR,
       [](const Battle::TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
      {CMD_TYPE_TASKBATTLEPASS, Career::SM_TASK_BATTLEPASS,
       HandledBy<ReceivePass<PassKind::Career, Career::TSM_TASK_BATTLEPASS>>},
      {CMD_TYPE_TASKBATTLEPASS, Career::SM_TASK_BATTLEPASS_UPDATE,
       HandledBy<ReceivePassUpdate<PassKind::Career, Career::TSM_TASK_BATTLEPASS_UPDATE>>},
      {CMD_TYPE_TASKBATTLEPASS, Career::SM_ERROR,
       [](const Career::TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
