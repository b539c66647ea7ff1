/*
 * Turns table rows into lists of items and counts, in which money appears as the item that stands
 * for it. PriceOf and ReturnsOf scale money and materials by separate shares and then drop what
 * comes to nothing. They return nullopt for a missing row, which is not the same as an empty list:
 * that one is a price or refund of nothing.
 */
#include "rules/economy/Prices.h"

#include "rules/economy/ItemKind.h"
#include "rules/economy/ItemSums.h"
#include "tables/rows_shop.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

std::uint32_t MoneyItem(std::uint32_t currency) {
  constexpr std::uint32_t kFirst = 2000;  // of those that the game's own tables don't list
  // StdMoney goes before StdCurrencyType; if neither names an item, currency 7 becomes item 2007.
  if (const auto* row = GetMetaData<StdMoney>(currency); row && row->itemid > 0) return std::uint32_t(row->itemid);
  const auto* row = GetMetaData<StdCurrencyType>(currency);
  return row && row->item_id > 0 ? std::uint32_t(row->item_id) : kFirst + currency;
}

std::uint32_t CurrencyOf(const StdItem* item) {
  return TurnsInto(item, PROTO_ITEMPACK::ItemType_Currency) ? std::uint32_t(item->item_to_param2) : 0;
}

std::optional<Items> PriceOf(std::int64_t expend, int moneyShare, int stuffShare) {
  const StdExpend* row = GetMetaData<StdExpend>(expend);
  if (!row) return std::nullopt;
  Items price;
  const auto add = [&](std::int64_t item, std::int64_t count) {
    if (count > 0) price.push_back({item, count});
  };
  if (row->moneytype) add(MoneyItem(std::uint32_t(row->moneytype)), Share(row->moneynum, moneyShare));
  for (const ItemCount& one : ReadPairs(*row, "item{}", "itemnum{}", PairRule::SkipEmptyPairs))
    if (GetMetaData<StdItem>(one.id)) add(one.id, Share(one.count, stuffShare));  // nobody could pay with others
  return price;
}

std::optional<Items> ReturnsOf(const MetaDataBase* row, int plan, int moneyShare, int stuffShare) {
  if (!row || plan < 1 || plan > 2) return std::nullopt;
  const std::string number = std::to_string(plan);
  // For plan 2 the columns are itemid2_{} and num2_{}: both plans share one row.
  Items returns = ReadPairs(*row, "itemid" + number + "_{}", "num" + number + "_{}", PairRule::SkipEmptyPairs);
  for (ItemCount& one : returns)
    one.count = Share(one.count, CurrencyOf(GetMetaData<StdItem>(one.id)) ? moneyShare : stuffShare);
  // Comes after the shares, so that counts which they bring to 0 go too.
  std::erase_if(returns, [](const ItemCount& one) { return one.count <= 0 || !GetMetaData<StdItem>(one.id); });
  return returns;
}

Items Summed(const Items& items) {
  Items sums;
  AddTo(sums, items);
  return sums;
}
