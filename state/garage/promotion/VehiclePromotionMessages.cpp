#include "core/Services.h"
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_TASKVECHILEPROMOTE.h"
#include "state/garage/promotion/VehicleRDPromotionDataManager.h"

std::span<const StageMessage> VehiclePromotionMessages() {
  using namespace PROTO_TASKVECHILEPROMOTE;
  using PROTO_CMD_TYPE::CMD_TYPE_TASKVECHILEPROMOTE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_TASKVECHILEPROMOTE, SM_TASKVECHILEPROMOTE_LIST,
       [](const TSM_TASKVECHILEPROMOTE_LIST& list) { VehicleRDPromotionDataManager::Ins().tasks.Replace(list.task); }},
      {CMD_TYPE_TASKVECHILEPROMOTE, SM_TASKVECHILEPROMOTE_UPDATE,
       [](const TSM_TASKVECHILEPROMOTE_UPDATE& update) {
         if (update.task) VehicleRDPromotionDataManager::Ins().tasks.Update(*update.task);
       }},
      {CMD_TYPE_TASKVECHILEPROMOTE, SM_TASKVECHILEPROMOTE,
       [](const TSM_TASKVECHILEPROMOTE& got) {
         VehiclePromotionEvents::Ins().OnReceivePromotionUpdataCallBack(got.VehicleID);
       }},
      {CMD_TYPE_TASKVECHILEPROMOTE, SM_TASKVECHILEPROMOTE_ERROR,
       [](const TSM_TASKVECHILEPROMOTE_ERROR& refused) { Services::Ins().ShowRefusal(refused.error); }},
  };
  return kMessages;
}
