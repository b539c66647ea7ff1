#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SUBSCRIBE.h"
#include "rules/economy/Prices.h"

#include <vector>

// The membership by the month (StdSubscription), which `PriceButton` sells under the tag "dingyue".
struct SubscriptionDatas : LoginDatas<SubscriptionDatas> {
  using Info = PROTO_SUBSCRIBE::TSubscribeRewardInfo;
  static constexpr std::uint32_t kId = 1;  // ID of the only subscription

  std::vector<Info> list;
  VoidFunctionCallback changed;

  const Info* Find() const;  // null if the player has never bought it
  bool IsSubscription() const;
  bool EndsSoon() const;  // another month can be bought
  bool CanClaim() const { return IsSubscription() && Find()->dailyReward != 1 && !DallyAward().empty(); }
  bool IsFirstSubscription() const { return !Find() || !Find()->subuscribeCount; }

  static Items DallyAward();
  static Items MaidenAward();                 // once, with the first month
  static std::vector<const char*> DesInfo();  // text ids
};
