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

  // Of one shop: a message may have a part of its offers, or only what has changed in them.
  void Receive(std::uint32_t shop, const std::vector<Group>& some);
  void Forget(std::uint32_t shop) { mShopRecommends.erase(shop); }
  void BeginLogin() { mShopRecommends.clear(); }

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
