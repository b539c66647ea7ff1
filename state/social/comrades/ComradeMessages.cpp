/*
 * Routes the server's messages about veterans and newcomers to SolderFriendDataManager. A table
 * pairs each command with a handler, and most rows just pass the message to the overload of
 * `Apply` for its type, which stores it and calls `changed`. The base record and the error of
 * PROTO_SOLDER also settle `hasAsked`, which marks a request to a veteran that is still
 * unanswered.
 */
#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/social/comrades/SolderFriendDataManager.h"
#include "ui/language/StringMessageLoc.h"

#include <utility>

using namespace PROTO_SOLDER;
using namespace PROTO_TASKSOLDER;

namespace {

template <class T> void KeepComrades(const T& message) { SolderFriendDataManager::Ins().Apply(message); }

// Also answers the request to a veteran. Not every server does that: then the next one is about something else, such as
// the veteran's consent.
void ReceiveSolderBase(const TSM_SOLDER_BASE& message) {
  SolderFriendDataManager& comrades = SolderFriendDataManager::Ins();
  // Copied before `Apply` replaces the base record, so that the old and new veteran can be
  // compared.
  const std::string veteran = comrades.SolderOldRoleID();
  comrades.Apply(message);
  // Reading the flag clears it, so one request gets one answer. A base record that comes while
  // nothing was asked stops here.
  if (!std::exchange(comrades.hasAsked, false)) return;
  // The same veteran as before means that the request was only passed on. From none to one,
  // `Apply` tells the lobby news itself if it had a base record, and a toast would repeat it.
  if (comrades.SolderOldRoleID() == veteran) Services::Ins().Toast(L("ID_SolderSent"));
  comrades.OnAsked();
}
void ReceiveSolderError(const PROTO_SOLDER::TSM_SOLDER_ERROR& answer) {
  // Otherwise the next base record would pass for the answer to the request that was refused.
  SolderFriendDataManager::Ins().hasAsked = false;
  if (answer.error) Services::Ins().ShowRefusal(answer.error);
}

}  // namespace

std::span<const StageMessage> ComradeMessages() {
  using namespace PROTO_CMD_TYPE;
  // Static, because the returned span points into it. Both protocol namespaces declare
  // SM_SOLDER_ERROR, so those two rows must name theirs.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_BASE, HandledBy<ReceiveSolderBase>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_LIST, HandledBy<KeepComrades<TSM_SOLDER_LIST>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_APPLY, HandledBy<KeepComrades<TSM_SOLDER_APPLY>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_LIST_ADD, HandledBy<KeepComrades<TSM_SOLDER_LIST_ADD>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_LIST_DEL, HandledBy<KeepComrades<TSM_SOLDER_LIST_DEL>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_APPLY_ADD, HandledBy<KeepComrades<TSM_SOLDER_APPLY_ADD>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_APPLY_DEL, HandledBy<KeepComrades<TSM_SOLDER_APPLY_DEL>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_TASK, HandledBy<KeepComrades<TSM_SOLDER_TASK>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_TASK_CHG, HandledBy<KeepComrades<TSM_SOLDER_TASK_CHG>>},
      {CMD_TYPE_SOCIAL_SOLDER, SM_SOLDER_PROGRESS, HandledBy<KeepComrades<TSM_SOLDER_PROGRESS>>},
      {CMD_TYPE_SOCIAL_SOLDER, PROTO_SOLDER::SM_SOLDER_ERROR, HandledBy<ReceiveSolderError>},
      {CMD_TYPE_TASKSOLDER, SM_TASKSOLDER_LIST, HandledBy<KeepComrades<TSM_TASKSOLDER_LIST>>},
      {CMD_TYPE_TASKSOLDER, SM_TASKSOLDER_UPDATE, HandledBy<KeepComrades<TSM_TASKSOLDER_UPDATE>>},
      {CMD_TYPE_TASKSOLDER, PROTO_TASKSOLDER::SM_SOLDER_ERROR,
       [](const PROTO_TASKSOLDER::TSM_SOLDER_ERROR& answer) { Services::Ins().ShowRefusal(answer.error); }},
  };
  return kMessages;
}
