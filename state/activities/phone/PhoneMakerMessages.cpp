#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/phone/PhoneMakerDatas.h"

using namespace PROTO_ACTIVITY;

std::span<const StageMessage> PhoneMakerMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_ACTIVITY;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_OPPO,
       [](const TSM_ACTIVITY_OPPO& told) {
         PhoneMakerDatas& datas = PhoneMakerDatas::Ins();
         datas.OppoVipList = told.vip_info, datas.OppoSignDay = told.daily_status;
         datas.changed();
       }},
      {CMD_TYPE_ACTIVITY, SM_ACTIVITY_VIVO,
       [](const TSM_ACTIVITY_VIVO& told) {
         PhoneMakerDatas::Ins().VivoSingDay = told.daily_status;
         PhoneMakerDatas::Ins().changed();
       }},
  };
  return kMessages;
}
