#pragma once

#include "rules/economy/GoodsPrice.h"
#include "rules/economy/ShopKinds.h"
#include "tables/row_names.h"
#include "tables/rows_lottery.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <cstdint>

// Calls with each condition of a whole shop and its parameter, until one isn't met. True: the player can use the shop.
// One without conditions is open to everybody whose rank has unlocked its function. Shops of draws and of offers need a
// row; of draws only its first condition counts.
template <class F> bool MeetsShop(std::uint32_t shop, F met) {
  const auto meets = [&met](const auto* row) { return !row || MeetsAll(*row, met); };
  switch (KindOfShop(shop)) {
    case ShopKind::Lottery: {
      const auto* row = GetMetaData<StdShopLottery>(shop);
      // The crew's school isn't a page of the shop: only a condition closes it.
      if (!row || row->condition1 < 1) return shop == DrawShopId::Members;
      return met(ShopCondition(row->condition1), row->param1);
    }
    case ShopKind::Refresh: return meets(GetMetaData<StdShopRefresh>(shop));
    case ShopKind::Vip: return meets(GetMetaData<StdShopVIP>(shop));
    case ShopKind::Recommend: {  // the second condition also counts alone, and any other kind keeps the shop closed
      const auto* row = GetMetaData<StdShopRecommend>(shop);
      const auto holds = [&met](std::int32_t number, std::int32_t parameter) {
        const auto condition = ShopCondition(number);
        const bool known = condition == ShopCondition::MilitaryRank || condition == ShopCondition::Vip;
        return number < 1 || (known && met(condition, parameter));
      };
      return row && holds(row->condition1, row->param1) && holds(row->condition2, row->param2);
    }
    default: return meets(GetMetaData<StdShopCommon>(shop));
  }
}
