/*
 * Reads what a VIP level costs and brings from its row of StdVip. RowOf finds the row, and the
 * other functions take it by reference, so callers must check for null first. Numbered columns
 * become lists, from which empty pairs are left out.
 */
#include "rules/economy/VipRewards.h"

#include "base/Format.h"
#include "tables/rows_shop.h"
#include "tables/store.h"

#include <algorithm>

// Levels count from 0 and rows from 1: level 0 is row 1. Widened before adding, so that the
// largest level can't wrap round to row 0.
const StdVip* VipRewards::RowOf(std::uint32_t level) { return GetMetaData<StdVip>(std::int64_t(level) + 1); }

std::uint32_t VipRewards::Cents(const StdVip& row, std::int64_t points) {
  constexpr int kUsual = 100;  // tables without a rate count cents
  // At a rate of 10, 250 points are 2500 cents; the division drops fractions.
  return std::uint32_t(points * 100 / (row.expRate > 0 ? row.expRate : kUsual));
}

Items VipRewards::Free(const StdVip& row) {
  return ReadPairs(row, "oneOffReward{}", "oneOffRewardNum{}", PairRule::SkipEmptyPairs);
}
Items VipRewards::Package(const StdVip& row) {
  return ReadPairs(row, "buyReward{}", "buyRewardNum{}", PairRule::SkipEmptyPairs);
}
Items VipRewards::PackagePrice(const StdVip& row) {
  if (row.CostPrice <= 0) return {};
  return {{MoneyItem(std::uint32_t(row.CostType)), row.CostPrice}};
}
Items VipRewards::EachDay(const StdVip& row) {
  return ReadPairs(row, "vipFreeItem{}", "vipFreeCount{}", PairRule::SkipEmptyPairs);
}

std::vector<PROTO_VIP::TVipItem> VipRewards::Shop(const StdVip& row) {
  constexpr std::uint32_t kSlots = 5;
  std::vector<PROTO_VIP::TVipItem> items;
  for (std::uint32_t slot = 1; slot <= kSlots; ++slot) {
    const auto cell = [&](std::string_view column) {
      return std::uint32_t(std::max(0, row.GetIntProperty(Format("vipBuy{0}{1}", column, slot))));
    };
    // A slot without a currency is skipped, but the others keep their numbers: with slots 1 and 3
    // filled, the IDs are 1 and 3.
    if (cell("Type"))
      items.push_back({.ID = slot,
                       .CurrencyType = cell("Type"),
                       .CurrencyCount = cell("Price"),
                       .ItemID = cell("Id"),
                       .ItemCount = cell("Count"),
                       .BuyCountMax = cell("Time")});
  }
  return items;
}
