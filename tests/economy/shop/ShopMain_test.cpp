#include "economy/shop/ShopMainUILogic.h"
#include "protocol/PROTO_SHOP.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace shop_main_test {

using namespace PROTO_SHOP;

struct ShopMain : testing::Test {
  ShopMain() {
    GlobalDatas::Datas().SetMilitaryrank(10);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 30'000);
    ui.Tell(TSM_SHOP_COMMON1{.shop_id = 1001, .items_list = GoodsOf(1001)});
    ui.Tell(TSM_SHOP_COMMON20{.shop_id = 1020, .items_list = GoodsOf(1020)});
  }
  static std::vector<TShopItemInfo> GoodsOf(std::uint32_t shop) {
    std::vector<TShopItemInfo> goods;
    for (const StdShopCommonItem& row : GetMetaDataMap<StdShopCommonItem>())
      if (std::uint32_t(row.shopID) == shop && GetMetaData<StdItem>(row.itemID))
        goods.push_back({.id = std::uint32_t(row.id),
                         .buy_count = 0,
                         .sum_count = std::uint32_t(row.sumCount),
                         .discount = 0,
                         .price = std::uint32_t(row.price),
                         .currency_type = std::uint32_t(row.currencyType),
                         .recover_time = 0});
    return goods;
  }
  void Open(const Param& param) {
    UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, param);
    ui.Step(0.5);
  }
  PlayerRig ui;
};

// Tabs are rows of StdShopRank; shops without goods or panel of their own have none.
TEST_F(ShopMain, HasATabForEachShopThatSellsSomething) {
  Open(EShopShowType::ShopUI);
  EXPECT_TRUE(ui.Shown("Shop1001"));
  EXPECT_TRUE(ui.Shown("Shop1020"));
  EXPECT_FALSE(ui.Shown("Shop5001")) << "offers aren't there yet";
  EXPECT_FALSE(ui.Shown("Shop1003")) << "belongs to ranked battles";
  EXPECT_TRUE(ui.Shown("Place11")) << "the way to the draws";
  ui.Click("Place11");
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("Shop2008"));
}

TEST_F(ShopMain, OpensWhereAJumpLeadsWhateverScreenHasTheShop) {
  Open(std::string("1|2008"));
  EXPECT_EQ(ui.Text("Title"), L("ID_Welfare"));
  UISubsystem::ClearAllUI();
  ui.Step(0.5);
  Open(std::string("1|1020"));
  EXPECT_EQ(ui.Text("Title"), L("ID_Shop"));
  EXPECT_EQ(ui.Text("ShopTip"), L("ID_Shop_Tip1020"));
}

TEST_F(ShopMain, LooksGood) {
  ui.Pictures("shop", [this] { Open(EShopShowType::ShopUI); });
}

}  // namespace shop_main_test
