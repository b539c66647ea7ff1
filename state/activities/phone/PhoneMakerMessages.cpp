/*
 * Copies the reward messages of the two phone makers into PhoneMakerDatas and then tells its
 * listeners.
 */
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/phone/PhoneMakerDatas.h"

using namespace PROTO_ACTIVITY;

std::span<const StageMessage> PhoneMakerMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_OPPO,
       [](const TSM_ACTIVITY_OPPO& message) {
         PhoneMakerDatas& datas = PhoneMakerDatas::Ins();
         datas.OppoVipList = message.vip_info;
         datas.OppoSignDay = message.daily_status;
         // The arrival of the message is what counts, even if its list is empty.
         datas.HasOppo = true;
         // Called last, so that listeners find the list, the day and the flag already updated.
         datas.changed();
       }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_VIVO,
       [](const TSM_ACTIVITY_VIVO& message) {
         PhoneMakerDatas& datas = PhoneMakerDatas::Ins();
         datas.VivoSingDay = message.daily_status;
         datas.HasVivo = true;
         datas.changed();
       }},
  };
  return kMessages;
}
