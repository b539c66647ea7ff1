#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/giftbags/SubscriptionDatas.h"

#include <algorithm>

namespace {

void ReceiveSubscription(const PROTO_SUBSCRIBE::TSM_SUBSCRIBE_LIST& message) {
  SubscriptionDatas::Ins().list = message.list;
  SubscriptionDatas::Ins().changed();
}

// Only replaces subscriptions that are in the list.
void ReceiveSubscriptionAward(const PROTO_SUBSCRIBE::TSM_SUBSCRIBE_REWARD& message) {
  for (auto& info : SubscriptionDatas::Ins().list)
    if (info.subuscribeId == message.list->subuscribeId) info = *message.list;
  SubscriptionDatas::Ins().changed();
}

}  // namespace

std::span<const StageMessage> SubscriptionMessages() {
  using PROTO_CMD_TYPE::CMD_TYPE_SUBSCRIBE;
  static constexpr StageMessage kMessages[] = {
      {CMD_TYPE_SUBSCRIBE, PROTO_SUBSCRIBE::SM_SUBSCRIBE_REWARD, HandledBy<ReceiveSubscriptionAward>},
      {CMD_TYPE_SUBSCRIBE, PROTO_SUBSCRIBE::SM_SUBSCRIBE_LIST, HandledBy<ReceiveSubscription>},
  };
  return kMessages;
}
