/*
 * Keeps today's gifts of each group in display order and works out which of them to show. Messages
 * go through ReceiveGift, which merges, sorts and then tells the listeners. Shown filters at the
 * time of the call, so a later VIP level takes effect without a new message.
 */
#include "state/economy/recharge/DailyRechargeGiftDataManager.h"

#include "base/MergeBy.h"
#include "state/economy/vip/VipDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <iterator>
#include <utility>

void DailyRechargeGiftDataManager::ReceiveGift(const PROTO_RECHARGEEVERYDAY::TSM_CHARGEINFO& message) {
  // Only growth of the list leads to a new sort and to changed(true).
  const std::size_t before = GiftInfos.size();
  for (const Gift& gift : message.recharge_list)
    if (GetMetaData<StdGift>(gift.giftid)) MergeBy(GiftInfos, gift, &Gift::group_id);
  const bool others = GiftInfos.size() != before;
  if (others)
    std::ranges::sort(GiftInfos, {}, [](const Gift& gift) {
      // The row needs no null check, because gifts without one were never merged.
      return std::pair(GetMetaData<StdGift>(gift.giftid)->recharge, gift.group_id);
    });
  changed(others);
}

// After a login the gifts come before the VIP level, so this can't be decided when they arrive.
std::vector<DailyRechargeGiftDataManager::Gift> DailyRechargeGiftDataManager::Shown() const {
  std::vector<Gift> shown;
  std::ranges::copy_if(GiftInfos, std::back_inserter(shown), [](const Gift& gift) {
    // With viplevel_end 3, a bought gift stays at VIP 3 and disappears at VIP 4.
    return !gift.isBuy ||
           std::cmp_less_equal(VipDatas::Ins().GetVipLv(), GetMetaData<StdGift>(gift.giftid)->viplevel_end);
  });
  return shown.empty() ? GiftInfos : shown;
}

bool DailyRechargeGiftDataManager::IsHaveDailyBagInfo() const {
  return FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::DailyGift)) && !GiftInfos.empty();
}
bool DailyRechargeGiftDataManager::IsBought() const { return std::ranges::any_of(GiftInfos, &Gift::isBuy); }

int DailyRechargeGiftDataManager::GetFirstShowIndex() const {
  const std::vector<Gift> shown = Shown();
  // Counts in Shown(), not in GiftInfos, which can be longer.
  const auto first = std::ranges::find(shown, false, &Gift::isBuy);
  return first == shown.end() ? 0 : int(first - shown.begin());
}
