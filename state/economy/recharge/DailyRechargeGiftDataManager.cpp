#include "state/economy/recharge/DailyRechargeGiftDataManager.h"

#include "base/MergeBy.h"
#include "state/economy/vip/VipDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <functional>
#include <utility>

void DailyRechargeGiftDataManager::ReceiveGift(const PROTO_RECHARGEEVERYDAY::TSM_CHARGEINFO& message) {
  bool others = false;
  for (const Gift& gift : message.recharge_list) {
    const auto* row = GetMetaData<StdGift>(gift.giftid);
    const auto isOther = [&gift](const Gift& old) { return old.group_id != gift.group_id; };
    // Bought, and replaced by another gift at the player's new VIP level. The last one stays, so that the screen isn't
    // empty.
    if (gift.isBuy && row && std::cmp_greater(VipDatas::Ins().GetVipLv(), row->viplevel_end) &&
        std::ranges::any_of(GiftInfos, isOther)) {
      others |= std::erase_if(GiftInfos, std::not_fn(isOther)) > 0;
      continue;
    }
    const std::size_t count = GiftInfos.size();
    MergeBy(GiftInfos, gift, &Gift::group_id);
    others |= GiftInfos.size() != count;
  }
  if (others)
    std::ranges::stable_sort(GiftInfos, {}, [](const Gift& gift) {
      const auto* row = GetMetaData<StdGift>(gift.giftid);
      return row ? row->recharge : 0;
    });
  changed(others);
}

bool DailyRechargeGiftDataManager::IsHaveDailyBagInfo() const {
  return FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::DailyGift)) && !GiftInfos.empty();
}
bool DailyRechargeGiftDataManager::IsBought() const { return std::ranges::any_of(GiftInfos, &Gift::isBuy); }

int DailyRechargeGiftDataManager::GetFirstShowIndex() const {
  const auto first = std::ranges::find(GiftInfos, false, &Gift::isBuy);
  return first == GiftInfos.end() ? 0 : int(first - GiftInfos.begin());
}
