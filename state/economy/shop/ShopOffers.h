#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "core/state/RunDatas.h"
#include "protocol/PROTO_SHOP.h"

#include <cstdint>
#include <map>
#include <span>
#include <vector>

// The shops' limited offers (rules/economy/OfferRules.h), from the server. An `Offer` (economy/shop/Offer.h) shows and
// sells one.
struct ShopOffers : LoginDatas<ShopOffers> {
  using Group = PROTO_SHOP::TShopRecommendInfo;

  void Receive(std::uint32_t shop, std::vector<Group> all) { mShopRecommends[shop] = std::move(all); }
  void Update(
      const PROTO_SHOP::TSM_SHOP_RECOMMEND_UPDATE& update);  // of single groups, with the goods that have changed

  std::vector<Group> GetShopRecommendInfos(std::uint32_t shop) const;  // currently on sale, in display order
  bool Sells(std::uint32_t shop) const;                                // whether anything is on sale
  bool Awaits(std::uint32_t shop) const;  // an offer has ended, and the server's next list hasn't come yet
  const Group* Find(std::uint32_t shop, std::uint32_t group) const;  // null: the server doesn't offer it

  static int RewardsOf(const Group& group);       // number of claimable rewards
  int RewardsIn(std::uint32_t shop) const;        // number of claimable rewards in all groups of the shop
  static std::int64_t EndOf(const Group& group);  // Unix time; 0: unlimited

private:
  static bool IsOnSale(const Group& group);
  std::span<const Group> Of(std::uint32_t shop) const;
  std::map<std::uint32_t, std::vector<Group>> mShopRecommends;  // by shop
};

struct ShopOfferEvents : RunDatas<ShopOfferEvents> {
  VoidFunctionCallback OnReceiveShopRecommendUpdate;  // offers were replaced, bought or claimed
};
