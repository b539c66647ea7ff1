/*
 * Takes from each material what the player lacks, turns that into gold and joins it with the gold
 * already in the price.
 */
#include "rules/economy/MissingInGold.h"

#include "protocol/PROTO_ITEMPACK.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>

Items MissingInGold(const Items& price, const std::function<std::int64_t(std::uint32_t item)>& has) {
  Items paid;
  std::int64_t gold = 0;
  // Summed first, so that an item listed twice is compared with the stock only once.
  for (ItemCount one : Summed(price)) {
    const StdItem* row = GetMetaData<StdItem>(one.id);
    const std::int64_t missing = std::max<std::int64_t>(one.count - has(std::uint32_t(one.id)), 0);
    // can_quick_buy is only about buying it alone.
    const int money = row ? row->quick_buy_currency_type : 0;
    if (missing && row && !CurrencyOf(row) && row->quick_buy_price > 0 &&
        (!money || money == PROTO_ITEMPACK::CurrencyType_Gold)) {
      // With 10 needed, 4 there and a quick_buy_price of 5, this adds 30 gold and leaves 4 to pay.
      gold += missing * row->quick_buy_price;
      one.count -= missing;
    }
    if (one.count > 0) paid.push_back(one);
  }
  if (gold) paid.insert(paid.begin(), {MoneyItem(PROTO_ITEMPACK::CurrencyType_Gold), gold});
  return Summed(paid);
}
