/*
 * Turns two server messages into the state of SubscriptionDatas. The list message rebuilds the
 * records from nothing, while the reward message overwrites one that is already there; both then
 * call `changed`, so listeners see the finished list.
 */
#include "core/stage/IStageEventProcessor.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "state/economy/giftbags/SubscriptionDatas.h"

#include <algorithm>

namespace {

// Other servers may send a record for each purchase. What one of them says counts for the subscription.
void ReceiveSubscription(const PROTO_SUBSCRIBE::TSM_SUBSCRIBE_LIST& message) {
  auto& list = SubscriptionDatas::Ins().list;
  list.clear();
  for (const SubscriptionDatas::Info& one : message.list) {
    const auto same = std::ranges::find(list, one.subuscribeId, &SubscriptionDatas::Info::subuscribeId);
    if (same == list.end()) {
      list.push_back(one);
      continue;
    }
    // The latest end wins and purchases add up: records that end at 100 and 200 with counts 1 and
    // 2 become one that ends at 200 with count 3.
    same->expireTime = std::max<std::uint64_t>(same->expireTime, one.expireTime);
    same->subuscribeCount += one.subuscribeCount;
    // A reward claimed through one record counts as claimed for the merged one, which makes
    // CanClaim false.
    same->dailyReward = same->dailyReward == 1 || one.dailyReward == 1;
  }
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
