#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/social/comrades/SolderFriendDataManager.h"
#include "ui/language/StringMessageLoc.h"

using namespace PROTO_SOLDER;
using namespace PROTO_TASKSOLDER;

namespace {

template <class T> void KeepComrades(const T& message) { SolderFriendDataManager::Ins().Apply(message); }

// Error 0 means that the player's request has been sent.
void ReceiveSolderError(const PROTO_SOLDER::TSM_SOLDER_ERROR& answer) {
  if (answer.error == 0)
    Services::Ins().Toast(L("ID_SolderSent"));
  else
    Services::Ins().ShowRefusal(answer.error);
}

}  // namespace

std::span<const StageMessage> ComradeMessages() {
  using namespace PROTO_CMD_TYPE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_BASE, Told<KeepComrades<TSM_SOLDER_BASE>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_LIST, Told<KeepComrades<TSM_SOLDER_LIST>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_APPLY, Told<KeepComrades<TSM_SOLDER_APPLY>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_LIST_ADD, Told<KeepComrades<TSM_SOLDER_LIST_ADD>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_LIST_DEL, Told<KeepComrades<TSM_SOLDER_LIST_DEL>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_APPLY_ADD, Told<KeepComrades<TSM_SOLDER_APPLY_ADD>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_APPLY_DEL, Told<KeepComrades<TSM_SOLDER_APPLY_DEL>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_TASK, Told<KeepComrades<TSM_SOLDER_TASK>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_TASK_CHG, Told<KeepComrades<TSM_SOLDER_TASK_CHG>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_PROGRESS, Told<KeepComrades<TSM_SOLDER_PROGRESS>>},
      {CMD_TYPE_SOCIAL_SOLDER, PROTO_SOLDER::SM_SOLDER_ERROR, Told<ReceiveSolderError>},
      {CMD_TYPE_TASKSOLDER, SM_TASKSOLDER_LIST, Told<KeepComrades<TSM_TASKSOLDER_LIST>>},
      {CMD_TYPE_TASKSOLDER, SM_TASKSOLDER_UPDATE, Told<KeepComrades<TSM_TASKSOLDER_UPDATE>>},
      {CMD_TYPE_TASKSOLDER, PROTO_TASKSOLDER::SM_SOLDER_ERROR,
       [](const PROTO_TASKSOLDER::TSM_SOLDER_ERROR& answer) { Services::Ins().ShowRefusal(answer.error); }},
  };
  return kMessages;
}
