#pragma once

#include "rules/economy/Prices.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <cstdint>
#include <vector>

// Limited offers: the shops whose numbers begin with 5 have groups of them (StdShopRecommendGroup), each with its goods
// (StdShopRecommendItem). For the screens and for the server.
namespace OfferRules {

constexpr std::uint32_t kWeekShop = 5001, kBagShop = 5002, kVehicleShop = 5003;

// What comes with an offer, or with a reward for several purchases.
inline Items ContentsOf(const MetaDataBase& row) {
  return ReadPairs(row, "itemId{}", "count{}", PairRule::StopAtEmptyId);
}

// Rewards for buying several times from the group, the first one first.
inline std::vector<const StdShopRecommendReward*> RewardsOf(const StdShopRecommendGroup& group) {
  std::vector<const StdShopRecommendReward*> rewards;
  for (const StdShopRecommendReward& row : GetMetaDataMap<StdShopRecommendReward>())
    if (group.RewardGroup && row.RewardIdGroup == group.RewardGroup) rewards.push_back(&row);
  std::ranges::sort(rewards, {}, &StdShopRecommendReward::condition);
  return rewards;
}

// Its place among those that have been claimed: TShopRecommendInfo::shop_reward.
inline std::uint32_t BitOf(const StdShopRecommendReward& reward) { return 1u << (reward.condition % 32); }

}  // namespace OfferRules
