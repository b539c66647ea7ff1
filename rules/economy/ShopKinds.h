#pragma once

#include <cstdint>

// How a shop sells: the first digit of its number.
enum class ShopKind : std::uint32_t {
  Common = 1,     // goods at fixed prices: StdShopCommonItem
  Lottery = 2,    // draws: StdShopLotteryDrop
  Refresh = 3,    // a selection that changes: StdShopRefreshGroupItem
  Vip = 4,        // as Common
  Recommend = 5,  // limited offers: StdShopRecommendGroup
};

constexpr ShopKind KindOfShop(std::uint32_t shop) {
  while (shop >= 10) shop /= 10;
  return ShopKind(shop);
}
