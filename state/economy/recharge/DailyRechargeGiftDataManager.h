#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_RECHARGEEVERYDAY.h"

#include <cstdint>
#include <vector>

// Daily gifts that are sold for play money: one of each group.
struct DailyRechargeGiftDataManager : LoginDatas<DailyRechargeGiftDataManager> {
  using Gift = PROTO_RECHARGEEVERYDAY::stRechargeInfo;

  std::vector<Gift> GiftInfos;      // today's, in display order; all are in the tables
  TFunctionCallback<bool> changed;  // true: the gifts themselves have changed; false: only their state

  void ReceiveGift(const PROTO_RECHARGEEVERYDAY::TSM_CHARGEINFO& message);

  // Without those that were bought at a lower VIP level, whose successors come tomorrow, unless there are no others.
  std::vector<Gift> Shown() const;
  bool IsHaveDailyBagInfo() const;  // the player's rank unlocks the gifts, and there are some
  bool IsBought() const;            // whether any gift of today was bought
  int GetFirstShowIndex() const;    // index in Shown() of the first gift that isn't bought, or 0
};
