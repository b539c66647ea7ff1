/*
 * Checks the list of items that a player lacks, with the places that provide them and the quick
 * purchase for gold. The fixture opens it above a home screen, and the tests then change the
 * player's items or gold, cover the screen, or buy. Rows vanish when their need is met, so a row's
 * number changes with the items before it. When the last row goes, the list closes and calls the
 * function it was given, which the fixture counts.
 */
#include "economy/shop/GoodsSourceUILogic.h"

#include "base/Format.h"
#include "core/state/GlobalDatas.h"
#include "tests/rig/EmptyScreens.h"
#include "tests/rig/Items.h"
#include "tests/rig/PlayerRig.h"
#include "ui/language/StringMessageLoc.h"

#include <gtest/gtest.h>

class RechargeUILogic;
class ShopMainUILogic;

namespace {

using namespace PROTO_ITEMPACK;

// Never defined: the type alone identifies the screen below the list.
struct Home;

// A player who needs 5 steel, of which they have 2, 8 parts and 1 core.
struct GoodsSource : testing::Test {
  GoodsSource() {
    GlobalDatas::Datas().SetMilitaryrank(5);
    // Registers empty screens under these types, so the tests can check that a jump arrives
    // without the real shop or recharge screen.
    AddEmptyScreens({&kScreenType<Home>, &kScreenType<RechargeUILogic>, &kScreenType<ShopMainUILogic>});
    ui.Pay(CurrencyType_Gold, 1000);
    ui.Have(kSteel, 2);
    UISubsystem::PushUIPlugin<Home>();
    UISubsystem::ShowGoodsSource({{Need(kSteel, 5), Need(kVehicleParts, 8), Need(kCore, 1)}, [this] { ++closed; }});
    ui.Step(0.5);
  }
  static std::shared_ptr<ItemData> Need(std::uint32_t item, std::uint32_t count) {
    return ItemData::CreatItemData(item, count);
  }
  // Joins the counts of the rows from 0 up to the first hidden one, so the visible rows must be
  // numbered without a gap.
  std::string Counts() const {
    std::string text;
    for (int i = 0; ui.Shown(Format("goodsourceItem_{0}", i)); ++i)
      text += ui.Text(Format("goodsourceItem_{0}/ItemCount", i)) + " ";
    return text;
  }
  // Works like Counts, for the chosen item. It gives an empty text if that item has no sources.
  std::string Sources() const {
    std::string text;
    for (int i = 0; ui.Shown(Format("sourceItem_{0}", i)); ++i)
      text += ui.Text(Format("sourceItem_{0}/SourceLabel", i)) + ", ";
    return text;
  }

  PlayerRig ui;
  int closed = 0;
};

TEST_F(GoodsSource, ListsTheSourcesOfEachItem) {
  // The brackets colour the number that the player has, here because it is too small: 2 of 5, 0 of
  // 8, 0 of 1.
  EXPECT_EQ(Counts(), "[ff7d6b]2[-]/5 [ff7d6b]0[-]/8 [ff7d6b]0[-]/1 ");
  EXPECT_EQ(Sources(), "Battles, Daily tasks, Shop, ");
  EXPECT_TRUE(ui.Shown("goodsourceItem_0/SelectState"));
  ui.Click("goodsourceItem_2");
  EXPECT_EQ(Sources(), "Mission shop, Challenge tower, Shop, ");
  EXPECT_FALSE(ui.Shown("goodsourceItem_0/SelectState"));
  EXPECT_TRUE(ui.Shown("goodsourceItem_2/SelectState"));
  EXPECT_FALSE(ui.Shown("CashBuyObj")) << "cores aren't for sale";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(GoodsSource, RemovesObtainedItemsAndClosesAfterTheLast) {
  // The core was the only one needed, so its row goes at once, without a step in time.
  ui.Have(kCore, 1);
  EXPECT_EQ(Counts(), "[ff7d6b]2[-]/5 [ff7d6b]0[-]/8 ");

  // Items that arrive while another screen covers this one count when the player returns.
  UISubsystem::PushUIPlugin<ShopMainUILogic>();
  ui.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsTop<ShopMainUILogic>());
  ui.Have(kSteel, 5);
  UISubsystem::PopUIPlugin();
  ui.Step(0.5);
  EXPECT_EQ(Counts(), "[ff7d6b]0[-]/8 ");

  // 9 of 8: having more than enough also meets the need. This was the last row.
  ui.Have(kVehicleParts, 9);
  ui.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsTop<Home>());
  // Exactly 1: the function must not run a second time.
  EXPECT_EQ(closed, 1);
}

TEST_F(GoodsSource, KeepsTheChosenItem) {
  const auto chosen = [this] { return ui.Shown("goodsourceItem_1/SelectState"); };
  ui.Click("goodsourceItem_1");
  UISubsystem::PushUIPlugin<ShopMainUILogic>();
  ui.Step(0.5);
  UISubsystem::PopUIPlugin();
  ui.Step(0.5);
  EXPECT_TRUE(chosen()) << "who comes back from a source";
  // Have sets a total. 3 of 5 steel is still too little, so the steel row stays and the machine
  // parts keep row 1.
  ui.Have(kSteel, 3);
  EXPECT_TRUE(chosen()) << "something else has come";

  ui.Click("BuyButton");
  UISubsystem::BackUI(false);
  EXPECT_FALSE(ui.Shown("BuyAlert"));
  ui.Step(0.5);
  EXPECT_TRUE(chosen()) << "the Back key only takes back the question";
  ui.Click("BuyButton");
  EXPECT_TRUE(ui.Shown("BuyAlert"));
  ui.Have(kVehicleParts, 8);
  EXPECT_FALSE(ui.Shown("BuyAlert")) << "they no longer need it";
  // The chosen row is gone, so the choice falls back to the first one.
  EXPECT_TRUE(ui.Shown("goodsourceItem_0/SelectState"));
}

TEST_F(GoodsSource, DescribesItemsWithoutSources) {
  constexpr std::uint32_t kCapsuleTicket = 2301, kCoupon = 2306;
  // Closes the fixture's list before another one opens with other needs.
  UISubsystem::PopUIPlugin();
  ui.Step(0.5);
  UISubsystem::ShowGoodsSource({{Need(kCapsuleTicket, 1), Need(kCoupon, 1)}});
  ui.Step(0.5);
  EXPECT_EQ(Sources(), "Shop, ");
  EXPECT_FALSE(ui.Shown("ItemAbout"));
  ui.Click("goodsourceItem_1");
  // The coupon has no source, so its description takes the place of the list.
  EXPECT_EQ(Sources(), "");
  EXPECT_EQ(ui.Text("ItemAbout"), L("ID_ItemDesc_2306"));
  EXPECT_EQ(ui.Problems(), "");
}

// Reads the price from the table, so the tests don't depend on a certain price.
static std::int64_t PriceOf(std::uint32_t item, int count) {
  return GetMetaData<StdItem>(item)->quick_buy_price * count;
}

TEST_F(GoodsSource, SellsMissingItems) {
  // Offers just what is lacking: 5 needed - 2 owned = 3.
  EXPECT_EQ(ui.Text("CashBuyObj/ItemName"), "Steel × 3");
  EXPECT_EQ(ui.Text("CashBuyObj/Total"), std::to_string(PriceOf(kSteel, 3)));
  ui.Click("goodsourceItem_1");
  EXPECT_EQ(ui.Text("CashBuyObj/Total"), std::to_string(PriceOf(kVehicleParts, 8)));
  // Holding for 0.6 seconds adds one piece: 8 becomes 9. Holding the other button for 5 seconds
  // stops at 1, not at 0.
  ui.Hold("AddButton", 0.6);
  EXPECT_EQ(ui.Text("CashBuyObj/ItemName"), "Machine parts × 9");
  ui.Hold("DisButton", 5);
  EXPECT_EQ(ui.Text("CashBuyObj/ItemName"), "Machine parts × 1");

  ui.Click("BuyButton");
  ui.Click("BuyAlert/CancelButton");
  EXPECT_FALSE(ui.Sent<TCM_ITEM_QUICKBUY>());
  // 12 is more than the 8 that are needed, which is allowed.
  ui.Type("CashBuyObj/Input", "12");
  ui.Click("BuyButton");
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("BuyAlert/Total"), std::to_string(PriceOf(kVehicleParts, 12)));
  ui.Click("BuyAlert/OKButton");
  const auto bought = ui.Sent<TCM_ITEM_QUICKBUY>();
  ASSERT_TRUE(bought);
  EXPECT_EQ(bought->ItemStdID, kVehicleParts);
  EXPECT_EQ(bought->Num, 12u);
  EXPECT_FALSE(ui.Shown("BuyAlert"));
  // The request alone meets no need. The list stays until the items arrive.
  EXPECT_EQ(closed, 0);
  ui.Step(1);
  ui.Click("BuyButton");
  EXPECT_FALSE(ui.Shown("BuyAlert")) << "they are on their way";
}

TEST_F(GoodsSource, LeadsPlayersWithoutGoldToItsSale) {
  const std::int64_t price = PriceOf(kSteel, 3);
  // One gold short leads to the sale. Further down the exact price is enough, which checks both
  // sides of the limit.
  ui.Pay(CurrencyType_Gold, price - 1);
  ui.Click("BuyButton");
  ui.Step(0.5);
  EXPECT_TRUE(UISubsystem::IsTop<RechargeUILogic>());
  ui.Pay(CurrencyType_Gold, price);
  UISubsystem::PopUIPlugin();
  ui.Step(0.5);
  ui.Click("BuyButton");
  EXPECT_TRUE(ui.Shown("BuyAlert"));
}

TEST_F(GoodsSource, LooksGood) {
  const auto items = [&] {
    UISubsystem::ClearAllUI();
    // The function is empty here, since these pictures don't care about closing.
    UISubsystem::ShowGoodsSource({{Need(kSteel, 5), Need(1004, 12), Need(kVehicleParts, 8), Need(kCore, 1)}, {}});
    ui.Step(1);
  };
  ui.Pictures("GoodsSource", items);
  ui.Pictures("GoodsSourceAlone", [&] {
    items();
    // Row 3 is the core, which can't be bought with gold, so this picture shows the sources
    // without the purchase.
    ui.Click("goodsourceItem_3");
  });
  ui.Pictures("GoodsSourceBuy", [&] {
    items();
    ui.Click("BuyButton");
  });
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
