// Server messages about the medal boards.
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/draws/medals/MedalLotteryManager.h"

using namespace PROTO_ACTIVITY;

std::span<const StageMessage> MedalMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_MEDAL,
       [](const TSM_ACTIVITY_MEDAL& message) {
         MedalLotteryManager::Ins().all = message.medal_list;
         MedalLotteryManager::Ins().logs = message.log_list;
       }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_MEDAL_UPDATE,
       [](const TSM_ACTIVITY_MEDAL_UPDATE& now) {
         MedalLotteryManager::Ins().Update(now);
         MedalLotteryEvents::Ins().OnUpdataMedal(now.medal_id);
       }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_MEDAL_LOG,
       [](const TSM_ACTIVITY_MEDAL_LOG& lines) {
         if (lines.medal_log) MedalLotteryManager::Ins().AddLog(*lines.medal_log);
         MedalLotteryEvents::Ins().OnUpdataMedalLog();
       }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_MEDAL_EXPIRED,
       [](const TSM_ACTIVITY_MEDAL_EXPIRED& ended) {
         MedalLotteryManager::Ins().Remove(ended.medal_id);
         MedalLotteryEvents::Ins().OnRemoveMedal();
       }},
  };
  return kMessages;
}
