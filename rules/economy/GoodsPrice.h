#pragma once

#include "base/Clock.h"
#include "rules/economy/ItemKind.h"
#include "rules/economy/Prices.h"
#include "rules/garage/VehicleItem.h"
#include "rules/garage/VehicleWays.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>

// What the shops' goods cost, for the screens and for the server.

// `discount`: what is left of the price, in ten-thousandths; 0: all of it. Fractions go to the buyer. In single
// precision, as other games and servers calculate it: a double rounds 18.5 up if it is a little more.
inline std::int64_t GoodsPrice(std::int64_t price, std::int64_t discount) {
  if (discount <= 0) return price;
  return std::int64_t(std::nearbyint(float(discount) / float(kWholeShare) * float(price) - 0.4f));
}

// The same for gift bags. Their price is never raised, and fractions are dropped.
constexpr std::int64_t BagPrice(std::int64_t price, std::int64_t discount) {
  return discount > 0 && discount < kWholeShare ? Share(price, discount) : price;
}

// What such a discount saves, in per cent, for the label beside the price; 0: there is none.
constexpr int PercentOff(std::int64_t discount) {
  return discount > 0 && discount < kWholeShare ? int(kWholeShare - discount) / 100 : 0;
}

// Whether it can be owned only once: buying it again would give nothing. Loans of vehicles and paints can be extended.
inline bool IsHadOnce(const StdItem& item) {
  using namespace PROTO_ITEMPACK;
  if (!TurnsInto(&item)) return false;
  if (item.item_to_param1 == ItemType_Vehicle) {
    const auto* vehicle = GetMetaData<StdVehicle>(item.item_to_param2);
    const auto [seconds, battles] = TrialOf(item);
    return vehicle && WayOf(*vehicle) != VehicleWay::Lent && !seconds && !battles;
  }
  const bool isLent = item.item_to_param3 > 0;  // for so many hours
  if (item.item_to_param1 == ItemType_Painting || item.item_to_param1 == ItemType_Title) return !isLent;
  return item.item_to_param1 == ItemType_Commander;
}

// A vehicle, paint or title that the player would only have for some time.
inline bool IsLoan(const StdItem& item) {
  using namespace PROTO_ITEMPACK;
  constexpr ItemType kKept[] = {ItemType_Vehicle, ItemType_Painting, ItemType_Title};
  return std::ranges::any_of(kKept, [&item](ItemType kind) { return TurnsInto(&item, kind); }) && !IsHadOnce(item);
}

// After how many days goods that are sold out come again: always at midnight, those of a week on Monday. 0: never.
constexpr std::int64_t kWeekOfStock = 7;
inline std::int64_t DaysOfStock(const StdShopCommonItem& goods) {
  return goods.ResetBuyTime <= 0 ? 0 : std::max<std::int64_t>(1, goods.ResetBuyTime / Clock::kDay);
}

// Conditions for buying goods: a number of StdShopCommonItem::condition1 and condition2, with its parameter.
enum class ShopCondition : std::int32_t {
  None,
  MilitaryRank,
  Vip,
  Ladder,
  BattlePass,
  MonthCards,
  GuildLevel,
};

// Calls with each condition of a shop, goods or offers and its parameter, until one isn't met. True: all are. Without a
// first condition there is no second one.
template <class Row, class F> bool MeetsAll(const Row& goods, F met) {
  for (const auto& [condition, parameter] :
       {std::pair(goods.condition1, goods.param1), std::pair(goods.condition2, goods.param2)}) {
    if (condition < 1) return true;
    if (!met(ShopCondition(condition), parameter)) return false;
  }
  return true;
}
