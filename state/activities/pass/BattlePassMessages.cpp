// Server messages about the season's passes.
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_BATTLEPASS.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASK_BATTLEPASS.h"
#include "state/activities/pass/BattlePassManager.h"

namespace {

template <PassKind kKind, class Record> void ReceivePass(const Record& told) {
  BattlePassManager::Of(kKind).Init(told);
  BattlePassEvents::Ins().OnReceiveBPRewardUpdate();
}
template <PassKind kKind, class Record> void ReceivePassUpdate(const Record& told) {
  BattlePassManager::Of(kKind).Update(told);
  BattlePassEvents::Ins().OnReceiveBPRewardUpdate();
}

void ReceivePassTasks(const PROTO_BATTLEPASS::TSM_TASK_LIST& told) {
  BattlePassTaskManager& manager = BattlePassManager::Of(PassKind::Battle).Tasks;
  manager.CurrentTaskWeek = int(told.cur_week), manager.OnlineTime = told.online_time;
  manager.tasks.Replace(told.task);
}
void ReceivePassTask(const PROTO_BATTLEPASS::TSM_TASK_UPDATE& told) {
  BattlePassTaskManager& manager = BattlePassManager::Of(PassKind::Battle).Tasks;
  manager.CurrentTaskWeek = int(told.cur_week), manager.OnlineTime = told.online_time;
  if (told.task)
    manager.tasks.Update(*told.task);
  else
    manager.tasks.changed();
}

}  // namespace

std::span<const StageMessage> BattlePassMessages() {
  using namespace PROTO_CMD_TYPE;
  namespace Battle = PROTO_BATTLEPASS;
  namespace Career = PROTO_TASK_BATTLEPASS;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_BATTLEPASS, Battle::SM_BATTLEPASS, Told<ReceivePass<PassKind::Battle, Battle::TSM_BATTLEPASS>>},
      {CMD_TYPE_BATTLEPASS, Battle::SM_BATTLEPASS_UPDATE,
       Told<ReceivePassUpdate<PassKind::Battle, Battle::TSM_BATTLEPASS_UPDATE>>},
      {CMD_TYPE_BATTLEPASS, Battle::SM_TASK_LIST, Told<ReceivePassTasks>},
      {CMD_TYPE_BATTLEPASS, Battle::SM_TASK_UPDATE, Told<ReceivePassTask>},
      {CMD_TYPE_BATTLEPASS, Battle::SM_ERROR,
       [](const Battle::TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
      {CMD_TYPE_TASKBATTLEPASS, Career::SM_TASK_BATTLEPASS,
       Told<ReceivePass<PassKind::Career, Career::TSM_TASK_BATTLEPASS>>},
      {CMD_TYPE_TASKBATTLEPASS, Career::SM_TASK_BATTLEPASS_UPDATE,
       Told<ReceivePassUpdate<PassKind::Career, Career::TSM_TASK_BATTLEPASS_UPDATE>>},
      {CMD_TYPE_TASKBATTLEPASS, Career::SM_ERROR,
       [](const Career::TSM_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
