/*
 * Turns table rows into lists of items to pay or to get back, and checks how shares, rounding,
 * unknown items and missing rows are handled. The fixture's small tables serve most tests; the
 * others bring their own. Shares count in ten-thousandths. An empty list means that nothing is
 * due, while nullopt means that no row or plan says so.
 */
#include "rules/economy/Prices.h"

#include "rules/economy/GoodsPrice.h"
#include "rules/economy/MissingInGold.h"
#include "tables/rows_item.h"
#include "tables/rows_shop.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/TestTables.h"

namespace {

struct Prices : testing::Test {
  const TestTables tables{
      {{&StdItem::kClass, "id item_type item_to_param1 item_to_param2\n2002 3 1 2\n2102 3 2 2\n5 1 0 0\n7 1 0 0\n"},
       {&StdExpend::kClass,
        "stdvehicleexpend moneytype moneynum item1 itemnum1 item2 itemnum2 item3 itemnum3 item4 itemnum4\n"
        "1 2 1234 5 9 0 0 7 3 9 1\n"},
       {&StdBreak::kClass,
        "id itemid1_1 num1_1 itemid1_2 num1_2 itemid2_1 num2_1 itemid2_2 num2_2\n1 2002 1001 5 7 9 3 7 1\n"}}};
};

TEST_F(Prices, AreTheRowsSharesOfIt) {
  EXPECT_EQ(PriceOf(1), (Items{{2002, 1234}, {5, 9}, {7, 3}})) << "there is no item 9";
  // 1234 at 5000 gives 617, 9 at 3000 gives 2.7 and so 2, and 3 at 3000 gives 0.9, which drops out
  // of the list.
  EXPECT_EQ(PriceOf(1, 5000, 3000), (Items{{2002, 617}, {5, 2}}));  // less than one of item 7, so none
  EXPECT_EQ(PriceOf(1, 0, 0), Items());
  EXPECT_EQ(PriceOf(2), std::nullopt) << "a missing row doesn't mean that it is free";
}

TEST(Money, IsTheItemThatTheTablesName) {
  const TestTables tables({{&StdItem::kClass, "id item_type item_to_param1 item_to_param2\n51 3 1 1\n52 3 1 2\n"},
                           {&StdMoney::kClass, "id itemid\n1 51\n"},
                           {&StdCurrencyType::kClass, "id item_id\n1 7\n2 52\n"},
                           {&StdExpend::kClass, "stdvehicleexpend moneytype moneynum\n1 1 30\n"}});
  EXPECT_EQ(MoneyItem(1), 51u);
  EXPECT_EQ(MoneyItem(2), 52u);
  EXPECT_EQ(PriceOf(1), (Items{{51, 30}}));
}

TEST_F(Prices, GiveBackByTwoPlans) {
  const auto* row = GetMetaData<StdBreak>(1);
  // 1001 at 5000 gives 500 and 7 at 15000 gives 10, so a share may also raise an amount.
  EXPECT_EQ(ReturnsOf(row, 1, 5000, 15000), (Items{{2002, 500}, {5, 10}}));
  EXPECT_EQ(ReturnsOf(row, 2), (Items{{7, 1}})) << "there is no item 9";
  for (const int plan : {-1, 0, 3}) EXPECT_EQ(ReturnsOf(row, plan), std::nullopt) << plan;
  EXPECT_EQ(ReturnsOf(GetMetaData<StdBreak>(2), 1), std::nullopt);
}

TEST(BagPrice, DropsFractionsAndIsNeverRaised) {
  EXPECT_EQ(BagPrice(33, 3000), 9);
  // A share of 0 means no reduction here, not a free bag.
  EXPECT_EQ(BagPrice(33, 0), 33);
  EXPECT_EQ(BagPrice(33, 12000), 33);
}

TEST_F(Prices, MissingMaterialsAreNeverFree) {
  const TestTables sold(
      {{&StdItem::kClass,
        "id item_type item_to_param1 item_to_param2 can_quick_buy quick_buy_currency_type quick_buy_price\n"
        "2001 3 1 1 0 0 0\n5 1 0 0 0 1 3\n7 1 0 0 1 1 0\n"}});
  // One of each is owned. The three missing of item 5 cost 3 gold each, although its can_quick_buy
  // is 0. Item 7 has no price, so all of it stays on the list.
  EXPECT_EQ(MissingInGold({{5, 4}, {7, 2}}, [](std::uint32_t) { return 1; }), (Items{{2001, 9}, {5, 1}, {7, 2}}));
}

}  // namespace
