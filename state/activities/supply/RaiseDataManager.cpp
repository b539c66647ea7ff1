/*
 * Keeps the state of the exchange for silver: the server's info, a log that grows with each
 * result, and the counts and reward boxes derived from them.
 */
#include "state/activities/supply/RaiseDataManager.h"

#include "protocol/PROTO_ITEMPACK.h"
#include "rules/economy/Prices.h"
#include "state/economy/vip/VipDatas.h"
#include "state/garage/items/ObtainItemData.h"
#include "tables/constants.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

void RaiseDataManager::ReciveRaiseInfo(const PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_INFO& info) {
  // Results append to the log kept here, so a later info must not replace it. It is moved out
  // before the assignment and put back after; the first info brings its own.
  auto log = RaiseInfo ? std::move(RaiseInfo->log_list) : info.log_list;
  RaiseInfo = info;
  RaiseInfo->log_list = std::move(log);
  changed();
}

// The screen shows the multipliers first. If the player has left it meanwhile, the silver is shown at once.
void RaiseDataManager::ReciveRaiseResultInfo(const PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_RESULT& result) {
  for (const auto& one : result.data_list)
    if (RaiseInfo && one.log) RaiseInfo->log_list.push_back(*one.log);
  if (OnReceiveResultInfoCallBack) return OnReceiveResultInfoCallBack(result);
  if (!result.data_list.empty()) ObtainEvents::Ins().show(Obtained(result));
}

std::shared_ptr<ObtainItemData> RaiseDataManager::Obtained(const PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_RESULT& result) {
  const std::uint32_t silver = MoneyItem(PROTO_ITEMPACK::CurrencyType_Silver);
  auto items = ObtainItemData::CreatObtainItemData();
  for (const PROTO_EXCHANGE::TGoldExchangeData& one : result.data_list) {
    // A multiplier of 0 counts as 1. 100 silver with a multiplier of 3 becomes 300.
    const std::uint32_t times = std::max(one.double_, 1u);
    items->AddRepeat(ItemData::CreatItemData(silver, one.money * times, times));
  }
  return items;
}

int RaiseDataManager::SurplusRaiseCount() const {
  // Rows are numbered one above the VIP level, so level 0 reads row 1. Without a row no exchanges
  // are left.
  const auto* vip = GetMetaData<StdVip>(VipDatas::Ins().GetVipLv() + 1);
  return std::max(0, (vip ? int(vip->raise) : 0) - int(GetNewRaiseCount()));
}

int RaiseDataManager::FreeLeft() const {
  // Until the info has arrived, none count as used.
  return std::max(0, int(Constant(OtherRow::FreeRaises)) - int(RaiseInfo ? RaiseInfo->free_count : 0));
}

// Other publishers' tables can have more free exchanges than the player may make.
bool RaiseDataManager::Waits() const {
  return (FreeLeft() > 0 && SurplusRaiseCount() > 0) || RewardBox::Waits(Boxes(), GetNewRaiseCount());
}

std::vector<RewardBox> RaiseDataManager::Boxes() const {
  std::vector<RewardBox> boxes;
  // A row's ID is also the number of exchanges its box needs: box 5 opens after five.
  for (const StdGoldExchangeTaskFor& row : GetMetaDataMap<StdGoldExchangeTaskFor>())
    boxes.push_back({.id = std::uint32_t(row.ID),
                     .needs = row.ID,
                     .rewards = ReadPairs(row, "item{}", "number{}", PairRule::StopAtEmptyId),
                     .claimed = RaiseInfo && std::ranges::count(RaiseInfo->reward_list, std::uint32_t(row.ID)) > 0});
  return boxes;
}
