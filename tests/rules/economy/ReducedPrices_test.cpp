// "30 % cheaper" is true: the full price is none that players never pay, and the reduced one is below what the same
// goods cost elsewhere.
#include "base/Format.h"
#include "rules/economy/GoodsPrice.h"
#include "rules/garage/PaintRules.h"
#include "rules/garage/RankUp.h"
#include "tables/rows_activity.h"
#include "tables/rows_paint.h"
#include "tables/rows_shop.h"
#include "tests/rig/Tables.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <map>
#include <optional>
#include <set>

namespace {

// What one of an item costs at its best full price, by currency. Goods for owners of cards and the like don't count.
std::map<std::pair<std::int64_t, std::int32_t>, double> UsualPrices() {
  std::map<std::pair<std::int64_t, std::int32_t>, double> prices;
  for (const StdShopCommonItem& goods : GetMetaDataMap<StdShopCommonItem>()) {
    // Goods with a condition other than a military rank are left out, since not everybody can buy
    // them at that price.
    const bool forAll = MeetsAll(goods, [](ShopCondition one, auto) { return one == ShopCondition::MilitaryRank; });
    // Reduced goods would make the usual price too low, and a count below 1 can't be divided by.
    if (!forAll || goods.discount || goods.count < 1) continue;
    const double each = double(goods.price) / goods.count;
    // try_emplace keeps a price that is already there, so the minimum below compares both. Ten for
    // 100 and one for 12 make 10 the usual price.
    const auto known = prices.try_emplace({goods.itemID, goods.currencyType}, each).first;
    known->second = std::min(known->second, each);
  }
  return prices;
}

// Compares reduced goods with the sum of what their contents usually cost one by one, and counts
// the comparisons that it could make.
class Reductions {
public:
  // Of goods that contain something without a usual price, nobody can tell.
  void Check(const std::string& goods, const Items& contents, std::int32_t currency, std::int64_t full,
             std::int64_t paid) {
    // Goods that aren't reduced promise nothing.
    if (paid >= full) return;
    double usual = 0;
    bool converted = false;
    for (const ItemCount& one : contents) {
      const auto known = usual_.find({one.id, currency});
      converted |= known == usual_.end();
      // Only prices in gold can be derived from silver. In other currencies an item without a
      // usual price ends the check.
      const double each = known != usual_.end() ? known->second : currency == kGold ? InGold(one.id) : 0;
      if (each <= 0) return;
      usual += each * double(one.count);
    }
    // Counted after the early returns, so that the test can tell whether enough goods were really
    // compared.
    ++compared_;
    // Prices derived from silver are approximate and get 15 % of tolerance; known ones get half a
    // unit for rounding.
    EXPECT_LE(double(full), converted ? usual * 1.15 : usual + 0.5) << goods << ": the full price";
    EXPECT_LT(double(paid), usual) << goods;
  }
  int Compared() const { return compared_; }

private:
  static constexpr std::int32_t kGold = PROTO_ITEMPACK::CurrencyType_Gold,
                                kSilver = PROTO_ITEMPACK::CurrencyType_Silver;

  // What is only sold for silver: materials, researched vehicles, paints. Fundraising turns a gold into 289 silver.
  double InGold(std::int64_t id) const {
    constexpr double kRate = 289;
    // A direct silver price goes first: 28900 silver count as 100 gold.
    if (const auto known = usual_.find({id, kSilver}); known != usual_.end()) return known->second / kRate;
    const auto* item = GetMetaData<StdItem>(id);
    std::optional<Items> price;
    if (item && item->item_to_param1 == PROTO_ITEMPACK::ItemType_Vehicle)
      price = NextRankOf(std::uint32_t(item->item_to_param2), 0, {}).price;
    const auto* paint = item && item->item_to_param1 == PROTO_ITEMPACK::ItemType_Painting
                            ? GetMetaData<StdPaint>(item->item_to_param2)
                            : nullptr;
    if (paint) price = Items{PaintPrice(BuyModesOf(*paint).at(0))};  // for good
    // A price that also asks for other items can't be expressed in silver alone, so it yields 0,
    // which means unknown.
    const bool forSilver = price && price->size() == 1 && price->front().id == MoneyItem(kSilver);
    return forSilver ? double(price->front().count) / kRate : 0;
  }

  // Filled on construction, so the tables must be loaded before a Reductions is created.
  const std::map<std::pair<std::int64_t, std::int32_t>, double> usual_ = UsualPrices();
  int compared_ = 0;
};

// Reads numbered columns such as itemId1 and count1, starting at 1. An empty id is skipped and
// doesn't end the list.
template <class Row> Items ContentsOf(const Row& row, std::string_view item, std::string_view count, int most) {
  Items all;
  for (int i = 1; i <= most; ++i)
    if (const auto id = row.GetIntProperty(Format("{0}{1}", item, i)))
      all.push_back({id, row.GetIntProperty(Format("{0}{1}", count, i))});
  return all;
}

TEST(ReducedPrices, AreLowerThanWhatOnePaysElsewhere) {
  UseTables();
  Reductions reductions;
  // Serves both kinds of shop rows. A count below 1 is taken as one piece, since the contents
  // would otherwise be worth nothing.
  const auto ofShop = [&]<class Row>(const Row& row) {
    reductions.Check(Format("{0} {1}", Row::kClass.name, row.id), {{row.itemID, std::max(1, int(row.count))}},
                     row.currencyType, row.price, GoodsPrice(row.price, row.discount));
  };
  std::ranges::for_each(GetMetaDataMap<StdShopRefreshGroupItem>(), ofShop);
  std::ranges::for_each(GetMetaDataMap<StdShopCommonItem>(), ofShop);
  for (const StdShopRecommendItem& bag : GetMetaDataMap<StdShopRecommendItem>()) {
    reductions.Check(Format("bag {0}", bag.id), ContentsOf(bag, "itemId", "count", 12), bag.currencyType,
                     bag.OriginalPrice1, bag.Price);
    if (bag.discount) {
      // The discount is the share that is still to be paid: at seven tenths of kWholeShare, a bag
      // of 100 may cost 70 at most.
      EXPECT_LE(bag.Price, bag.OriginalPrice1 * bag.discount / kWholeShare) << bag.id << ": \"-30%\" is more";
    }
  }
  for (const StdCarnivalDiscount& bag : GetMetaDataMap<StdCarnivalDiscount>())
    reductions.Check(Format("carnival {0}", bag.ID), ContentsOf(bag, "item", "number", 4), bag.currency, bag.Theprice,
                     GoodsPrice(bag.Theprice, bag.discount));
  // Without this, the test would also pass if no goods could be compared.
  EXPECT_GT(reductions.Compared(), 30);
}

}  // namespace
