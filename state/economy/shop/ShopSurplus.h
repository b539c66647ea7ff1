#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_SHOP.h"

#include <cstdint>
#include <map>
#include <set>

// Shops whose goods change several times a day, from the server. The id of goods is their row of
// StdShopRefreshGroupItem.
struct ShopSurplus : LoginDatas<ShopSurplus> {
  using Shop = PROTO_SHOP::TSM_SHOP_REFRESH1;

  void Receive(const Shop& message);  // a record without goods keeps the existing goods
  void Update(const PROTO_SHOP::TSM_SHOP_ITEM_UPDATE& update);
  const Shop* Of(std::uint32_t shop) const;  // null until the server has sent it

  // `refresh_count` includes the free ones: without any left, there are none of these either.
  static bool HasFree(const Shop& shop) { return shop.free_count && shop.refresh_count; }
  bool IsRed(std::uint32_t shop) const;              // the shop has a free refresh or new goods
  static bool Reminds();                             // from a later rank on, the main screen has that dot, too
  int CountNew() const { return int(mNew.size()); }  // shops with new goods
  void Look(std::uint32_t shop);                     // the player has opened the shop: removes its red dot

private:
  std::map<std::uint32_t, Shop> mShops;
  void StoreRefresh(std::uint32_t shop) const;
  std::set<std::uint32_t> mNew;  // shops whose goods were refreshed automatically since the player's last visit
};
