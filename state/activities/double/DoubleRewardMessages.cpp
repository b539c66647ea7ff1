#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/activities/double/DoubleRewards.h"

std::span<const StageMessage> DoubleRewardMessages() {
  using namespace PROTO_DOUBLE_REWARD;
  static constexpr StageMessage kMessages[] = {
      {PROTO_CMD_TYPE::CMD_TYPE_DOUBLEREWARD, SM_DOUBLE_REWARD,
       [](const TSM_DOUBLE_REWARD& list) {
         DoubleRewards::Ins().all = list.double_list;
         DoubleRewards::Ins().OnReceiveDoubleRewardCallBack();
       }},
  };
  return kMessages;
}
