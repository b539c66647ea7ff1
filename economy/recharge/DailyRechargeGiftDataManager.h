#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_RECHARGEEVERYDAY.h"

#include <cstdint>
#include <vector>

// Gifts of the day, which are sold for play money: one of each group.
struct DailyRechargeGiftDataManager : LoginDatas<DailyRechargeGiftDataManager> {
  using Gift = PROTO_RECHARGEEVERYDAY::stRechargeInfo;

  std::vector<Gift> GiftInfos;      // as they are shown
  TFunctionCallback<bool> changed;  // true: there are others, and not only another state

  void ReceiveGift(const PROTO_RECHARGEEVERYDAY::TSM_CHARGEINFO& told);

  bool IsHaveDailyBagInfo() const;  // the player's rank opens them, and there are some
  bool IsBought() const;            // any of them
  int GetFirstShowIndex() const;    // the first that isn't bought, else 0
};
