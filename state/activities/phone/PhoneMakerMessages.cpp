#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/activities/PhoneMakers.h"
#include "state/activities/phone/PhoneMakerDatas.h"

#include <algorithm>

using namespace PROTO_ACTIVITY;

std::uint32_t PhoneMakerDatas::GetOppoVipRewardState(std::uint32_t tier) const {
  const auto found = std::ranges::find(OppoVipList, tier, &TVIPList::vipLevel);
  return found == OppoVipList.end() ? std::uint32_t(PhoneMakers::kNothing) : found->status;
}
bool PhoneMakerDatas::CanRewardoppoTask() const {
  return std::ranges::count(OppoVipList, std::uint32_t(PhoneMakers::kClaimable), &TVIPList::status) > 0;
}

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
