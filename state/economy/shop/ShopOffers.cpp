/*
 * Merges the server's messages about limited offers into one list per shop, and answers from these
 * lists what can be bought, what has ended and how many rewards wait. Lookups by shop go through
 * Of, which hides the whole list while the shop is locked. IsOnSale then compares a group's own
 * times, or else those of its table row, with the server clock. An offer that ends isn't removed:
 * it merely stops being on sale, until Forget or BeginLogin drops the list.
 */
#include "state/economy/shop/ShopOffers.h"

#include "core/util/TimeText.h"
#include "rules/economy/OfferRules.h"
#include "state/economy/shop/ShopGoods.h"
#include "state/economy/shop/ShopLocks.h"

#include <algorithm>
#include <iterator>
#include <utility>

void ShopOffers::Receive(std::uint32_t shop, const std::vector<Group>& some) {
  std::vector<Group>& groups = mShopRecommends[shop];
  // Only an empty list takes the message as it is. To replace a shop's offers, Forget has to come
  // before Receive, otherwise groups that the message lacks stay in the list.
  if (groups.empty()) {
    groups = some;
    return;
  }
  for (const Group& changed : some) {
    const auto group = std::ranges::find(groups, changed.shop_group, &Group::shop_group);
    if (group == groups.end()) {
      groups.push_back(changed);
      continue;
    }
    // These two are taken even when they are 0. In the times below, 0 means that the message says
    // nothing about them, so the known time stays.
    group->buy_count = changed.buy_count;
    group->shop_reward = changed.shop_reward;
    if (changed.open_time) group->open_time = changed.open_time;
    if (changed.off_time) group->off_time = changed.off_time;
    // Of a group with a single bag, the server needn't repeat the bag.
    if (changed.items_list.empty() && group->items_list.size() == 1)
      group->items_list.front().buy_count = changed.buy_count;
    for (const PROTO_SHOP::TShopItemInfo& goods : changed.items_list) {
      const auto same = std::ranges::find(group->items_list, goods.id, &PROTO_SHOP::TShopItemInfo::id);
      if (same == group->items_list.end())
        group->items_list.push_back(goods);
      else
        UpdateGoods(*same, goods);
    }
  }
}

// The server's time is used if there is one, otherwise the date in the table.
std::int64_t ShopOffers::EndOf(const Group& group) {
  const auto* row = GetMetaData<StdShopRecommendGroup>(group.shop_group);
  // Without a row, this gives the group's own time even if it is 0, so a null row is never read.
  return group.off_time || !row ? std::int64_t(group.off_time) : GameUtil::ConvertStringToUnix(row->OffTime);
}

bool ShopOffers::IsOnSale(const Group& group) {
  const auto* row = GetMetaData<StdShopRecommendGroup>(group.shop_group);
  if (!row || row->Switch != 1 || group.items_list.empty()) return false;
  const std::int64_t now = GlobalDatas::Datas().CurServerTime(), end = EndOf(group);
  const std::int64_t begin = group.open_time ? group.open_time : GameUtil::ConvertStringToUnix(row->OpenTime);
  // Vehicles are only sold between two dates. Other offers need none, but one that can't be read closes them.
  const bool isVehicle = std::cmp_equal(row->shopID, OfferRules::kVehicleShop);
  // A begin of 0 gets past this line only if the offer isn't a vehicle and its row names no date.
  // The comparison with the clock below then holds anyway.
  if (!begin && (isVehicle || !row->OpenTime.empty())) return false;
  if (!end && (isVehicle || !row->OffTime.empty())) return false;
  // The server sends offers when they begin. This clock may be a second behind, and nothing would show them later.
  return (group.open_time || now >= begin) && (!end || now < end);
}

std::span<const ShopOffers::Group> ShopOffers::Of(std::uint32_t shop) const {
  const auto found = mShopRecommends.find(shop);
  // Servers may also send what the player's rank doesn't unlock yet.
  const bool open = found != mShopRecommends.end() && ShopLocks::Of(shop).empty();
  // The span points into the stored list, so it must not be kept beyond the next Receive, Forget
  // or login.
  return open ? found->second : std::span<const Group>();
}

bool ShopOffers::Sells(std::uint32_t shop) const { return std::ranges::any_of(Of(shop), &IsOnSale); }

bool ShopOffers::Awaits(std::uint32_t shop) const {
  const std::int64_t now = GlobalDatas::Datas().CurServerTime();
  return std::ranges::any_of(Of(shop), [now](const Group& group) {
    const std::int64_t end = EndOf(group);
    // With an end of 1000, this becomes true in second 1000, just when IsOnSale becomes false. It
    // stays true until the list is dropped or a message moves the end.
    return end && now >= end;
  });
}

std::vector<ShopOffers::Group> ShopOffers::GetShopRecommendInfos(std::uint32_t shop) const {
  std::vector<Group> groups;
  std::ranges::copy_if(Of(shop), std::back_inserter(groups), &IsOnSale);
  // The row can be read without a null check because IsOnSale has rejected groups that have none.
  // Groups with equal Sort keep the order in which they arrived.
  std::ranges::stable_sort(
      groups, {}, [](const Group& group) { return GetMetaData<StdShopRecommendGroup>(group.shop_group)->Sort; });
  return groups;
}

// Doesn't ask IsOnSale, so the group may have ended already. The pointer is subject to the same
// limit as the span from Of.
const ShopOffers::Group* ShopOffers::Find(std::uint32_t shop, std::uint32_t id) const {
  const auto groups = Of(shop);
  const auto group = std::ranges::find(groups, id, &Group::shop_group);
  return group == groups.end() ? nullptr : &*group;
}

int ShopOffers::RewardsOf(const Group& group) {
  const auto* row = GetMetaData<StdShopRecommendGroup>(group.shop_group);
  // Counts the rewards whose condition buy_count has reached and whose bit in shop_reward isn't
  // set. With conditions 1, 3 and 5, a buy_count of 3 and the first one's bit set, the result is
  // 1.
  return row ? int(std::ranges::count_if(OfferRules::RewardsOf(*row),
                                         [&group](const StdShopRecommendReward* reward) {
                                           return std::cmp_less_equal(reward->condition, group.buy_count) &&
                                                  !(group.shop_reward & OfferRules::BitOf(*reward));
                                         }))
             : 0;
}

int ShopOffers::RewardsIn(std::uint32_t shop) const {
  int all = 0;
  for (const Group& group : Of(shop))
    if (IsOnSale(group)) all += RewardsOf(group);
  return all;
}
