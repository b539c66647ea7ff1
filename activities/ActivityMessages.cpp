/*
 * Routes the server's activity messages: new lists and expired ids go to ActivityDatas, and
 * refusals are shown to the player.
 */
#include "activities/ActivityDatas.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "widgets/UIHelper.h"

using namespace PROTO_ACTIVITY;

std::span<const StageMessage> ActivityMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY;
  // Static, because the returned span still points to it after the call.
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_LIST,
       [](const TSM_ACTIVITY_LIST& all) { ActivityDatas::Ins().AddActivityList(all.activities); }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_EXPIRED,
       [](const TSM_ACTIVITY_EXPIRED& gone) { ActivityDatas::Ins().DeleteActivities(gone.activity_id); }},
      {CMD_TYPE_ACTIVITY, SM_ERROR, [](const TSM_ERROR& refused) { UIHelper::ShowSvrReceiveErrorMsg(refused.error); }},
  };
  return kMessages;
}
