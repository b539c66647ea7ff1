#include "state/activities/supply/RaiseDataManager.h"

#include "state/economy/vip/VipDatas.h"
#include "tables/constants.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

void RaiseDataManager::ReciveRaiseInfo(const PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_INFO& info) {
  RaiseInfo = info;
  changed();
}

void RaiseDataManager::ReciveRaiseResultInfo(const PROTO_EXCHANGE::TSM_GOLD_EXCHANGE_RESULT& result) {
  OnReceiveResultInfoCallBack(result);
}

int RaiseDataManager::SurplusRaiseCount() const {
  const auto* vip = GetMetaData<StdVip>(VipDatas::Ins().GetVipLv() + 1);
  return std::max(0, (vip ? int(vip->raise) : 0) - int(GetNewRaiseCount()));
}

int RaiseDataManager::FreeLeft() const {
  return std::max(0, int(Constant(OtherRow::FreeRaises)) - int(RaiseInfo ? RaiseInfo->free_count : 0));
}

std::vector<RewardBox> RaiseDataManager::Boxes() const {
  std::vector<RewardBox> boxes;
  for (const StdGoldExchangeTaskFor& row : GetMetaDataMap<StdGoldExchangeTaskFor>())
    boxes.push_back({.id = std::uint32_t(row.ID),
                     .needs = row.ID,
                     .rewards = ReadPairs(row, "item{}", "number{}", PairRule::StopAtEmptyId),
                     .claimed = RaiseInfo && std::ranges::count(RaiseInfo->reward_list, std::uint32_t(row.ID)) > 0});
  return boxes;
}
