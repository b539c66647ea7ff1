/*
 * Tests the main shop: which tabs appear, how jumps find their screen, and how goods, surplus and
 * draws are shown and bought. The fixture gives a player of rank 10 some silver and fills two
 * shops, so other tabs appear only after a test has sent goods for them. Some tests replace single
 * tables to control conditions, prices or the places of tabs. Several cover the shop with another
 * screen and return, as the shop must remember the filter, the open dialog and the chosen goods.
 * Others check that a purchase is blocked until the server has answered.
 */
#include "core/Services.h"
#include "core/setting/GamePrefs.h"
#include "economy/recharge/RechargeUILogic.h"
#include "economy/shop/ShopMainUILogic.h"
#include "economy/shop/ShopTab.h"
#include "lobby/main/MainEntrances.h"
#include "protocol/PROTO_SHOP.h"
#include "state/economy/shop/ShopSurplus.h"
#include "tables/rows_lottery.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "tests/resources/GameFiles.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "widgets/offers/Paying.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace shop_main_test {

using namespace PROTO_SHOP;

struct ShopMain : testing::Test {
  ShopMain() {
    GlobalDatas::Datas().SetMilitaryrank(10);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 30'000);
    ui.Receive(TSM_SHOP_COMMON1{.shop_id = 1001, .items_list = GoodsOf(1001)});
    ui.Receive(TSM_SHOP_COMMON20{.shop_id = 1020, .items_list = GoodsOf(1020)});
  }
  // Makes the goods of a shop from the tables, none of them bought yet. Rows whose item isn't in
  // the item table are left out, so each one can be displayed.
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
  // Makes the surplus list: how many refreshes are free, how many are left at all, and the ids of
  // the goods. The next new goods come in 3725 seconds, that is 1:02:05, and a refresh costs 10
  // gold.
  static TSM_SHOP_REFRESH1 Surplus(std::uint32_t free, std::uint32_t left, const std::vector<std::uint32_t>& goods) {
    TSM_SHOP_REFRESH1 message{.shop_id = 3001,
                              .refresh_count = left,
                              .refresh_time = std::uint32_t(GlobalDatas::Datas().CurServerTime() + 3725),
                              .free_count = free,
                              .currency_type = 1,
                              .currency_count = 10};
    for (const std::uint32_t id : goods) {
      // Each id must be in the surplus table, since its row is used without a check.
      const auto& row = *GetMetaData<StdShopRefreshGroupItem>(id);
      // One piece of each is for sale, and a sold one returns with the next refresh, hence the
      // shared time.
      message.items_list.push_back({.id = id,
                                    .buy_count = 0,
                                    .sum_count = 1,
                                    .discount = std::uint32_t(row.discount),
                                    .price = std::uint32_t(row.price),
                                    .currency_type = std::uint32_t(row.currencyType),
                                    .recover_time = message.refresh_time});
    }
    return message;
  }
  // Puts the shop above whatever is open. A test that opens it twice has to clear the screens
  // itself.
  void Open(const Param& param) {
    UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, param);
    ui.Step(0.5);
  }
  PlayerRig ui;
};

// Tabs are rows of StdShopRank. Shops without goods or their own panel have no tab.
TEST_F(ShopMain, HasATabForEachShopThatSellsSomething) {
  Open(EShopShowType::ShopUI);
  EXPECT_TRUE(ui.Shown("Shop1001"));
  EXPECT_TRUE(ui.Shown("Shop1020"));
  EXPECT_FALSE(ui.Shown("Shop5001")) << "there are no offers yet";
  EXPECT_FALSE(ui.Shown("Shop1003")) << "only ranked battles have this shop";
  EXPECT_TRUE(ui.Shown("Place11")) << "the button to the supply shop with the draws";
  std::string told;
  // Takes the place of the service that receives reports, so the test can see the name under which
  // the click is reported.
  Services::Ins().MarketEvent = [&told](std::string_view event) { told = event; };
  ui.Click("Place11");
  ui.Step(0.3);
  EXPECT_EQ(told, "点击补给");
  EXPECT_FALSE(ui.Shown("ProbabilityPromptBtn")) << "this page names no draw";
  ui.Click("Shop2008");
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("ProbabilityPromptBtn")) << "it lists the odds";
}

TEST_F(ShopMain, ShopsWhoseConditionsThePlayerDoesntMeetHaveNoTab) {
  // The last number is the rank that a draw needs: 11 for 2008, 10 for 2001. At rank 10 only the
  // second one gets a tab. Tables that aren't named here remain those of the game.
  const TestTables tables({{&StdShopLottery::kClass, "id condition1 param1\n2008 1 11\n2001 1 10\n2002 1 1\n"}},
                          TestTables::Others::OfTheGame);
  // A shop needs something to sell for its tab, so a missing tab 2001 would otherwise say nothing
  // about the rank.
  ui.Receive(TSM_SHOP_LOTTERY1{.shop_id = 2001, .lottery_list = {{.shop_id = 2001, .id = 3}}});
  Open(EShopShowType::ShopUI);
  ui.Click("Place11");
  ui.Step(0.3);
  EXPECT_TRUE(ui.Shown("Shop2001"));
  EXPECT_FALSE(ui.Shown("Shop2008"));
  GlobalDatas::Datas().SetMilitaryrank(11);
  // The rank is asked anew each time: 11 opens the shop without another message.
  EXPECT_TRUE(IsShopOpen(2008));
}

TEST_F(ShopMain, GoodsSayHowMuchTheServerHasReducedTheirPrice) {
  const TestTables tables(
      {{&StdShopCommonItem::kClass, "id shopID itemID count currencyType price discount\n1 1020 1002 1 1 100 8000\n"}},
      TestTables::Others::OfTheGame);
  // The table says 100 and the server 80, so the label must say -20%.
  ui.Receive(TSM_SHOP_COMMON20{.shop_id = 1020, .items_list = {{.id = 1, .price = 80, .currency_type = 1}}});
  Open(std::string("1|1020"));
  EXPECT_EQ(ui.Text("CommonItem/Price"), "80");
  EXPECT_EQ(ui.Text("CommonItem/DiscountLabel"), "-20%");
}

TEST_F(ShopMain, JumpsOpenTheScreenThatHasTheShop) {
  // The jump names screen 1, but 2008 is on the welfare screen, and that one opens: the shop's
  // number decides. Clearing makes the second jump start from nothing.
  Open(std::string("1|2008"));
  EXPECT_EQ(ui.Text("Title"), L("ID_Welfare"));
  UISubsystem::ClearAllUI();
  ui.Step(0.5);
  Open(std::string("1|1020"));
  EXPECT_EQ(ui.Text("Title"), L("ID_Shop"));
  EXPECT_EQ(ui.Text("ShopTip"), L("ID_Shop_Tip1020"));
}

// What we say about our goods may not be true for theirs.
TEST_F(ShopMain, LanguagesOfOtherPublishersExplainTheirOwnGoods) {
  using namespace std::string_literals;
  // The text contains zero bytes. The suffix s keeps them, while a plain character pointer would
  // end at the first one.
  GameFiles::WriteBundle("Datas/Languages/Language_English", engine::TextAsset::kKind, "Language_English.bytes",
                         "\1\0\0\0\x11ID_ReflashShopTip\x0eNew every noon"s);
  // Drops the texts loaded so far, so that InitLoc reads the file written above. The file has to
  // be there before.
  StringMessageLoc::Ins() = {};
  StringMessageLoc::InitLoc();
  ui.Step(0.5);
  ui.Receive(Surplus(0, 3, {}));
  Open(std::string("1|3001"));
  EXPECT_EQ(ui.Text("ShopTip"), "New every noon");
  ui.Click("Shop1020");
  // This language has no tip for shop 1020. The title still has a text, but the tip must be empty
  // rather than ours.
  EXPECT_EQ(ui.Text("Title") + ui.Text("ShopTip"), "Shop");
}

TEST_F(ShopMain, AShopCanHaveTabsOnSeveralScreens) {
  // Shop 1020 stands in two rows, for the screens 1 and 6. Since both are possible, the first
  // number of the jump decides here.
  const TestTables tables(
      {{&StdShopRank::kClass, "index id location sequence name\n1 1020 1 1 ID_Shop\n2 1020 6 1 ID_Shop\n"}},
      TestTables::Others::OfTheGame);
  Open(std::string("6|1020"));
  EXPECT_EQ(ui.Text("Title"), L("ID_BattlePassShop"));
}

TEST_F(ShopMain, SoldOutGoodsCountDownInEachShop) {
  std::vector<TShopItemInfo> goods = GoodsOf(1020);
  for (TShopItemInfo& one : goods) {
    // One of one is bought, so everything is sold out, and it returns in 600 seconds.
    one.buy_count = one.sum_count = 1;
    one.recover_time = std::uint32_t(GlobalDatas::Datas().CurServerTime() + 600);
  }
  ui.Receive(TSM_SHOP_COMMON20{.shop_id = 1020, .items_list = goods});
  // The countdown must also run on a page that the player turns to later, not only on the one that
  // the shop opened with.
  Open(EShopShowType::ShopUI);  // begins with another shop
  ui.Click("Shop1020");
  ui.Step(0.5);
  const std::string before = ui.Text("CommonItem/ResetTime");
  ui.Step(2);
  EXPECT_NE(ui.Text("CommonItem/ResetTime"), before);
}

// The price and number of refreshes, and the new goods from the server.
TEST_F(ShopMain, RefreshesTheSurplusAndBuysThere) {
  // Exactly the price of one refresh, so the button may send its request.
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 10);
  ui.Receive(Surplus(0, 3, {300101, 300105}));
  Open(std::string("1|3001"));
  EXPECT_EQ(ui.Text("RefreshPrice"), "10");
  ui.Click("RefreshButton");
  EXPECT_TRUE(ui.Sent<TCM_REFRESH_SHOP>());
  ui.Receive(Surplus(0, 2, {300105, 300103}));  // in any order; the first was there before
  ui.Click("CommonItem");
  ui.Step(0.5);
  ui.Click("FunctionButton");
  const auto request = ui.Sent<TCM_SHOP_REFRESH_BUY>();
  ASSERT_TRUE(request);
  // The message names 300103 last, yet it is on the first card: the cards don't follow the order
  // of the message.
  EXPECT_EQ(request->item_id, 300103u);
  ui.Step(0.5);
  ui.Click("CommonItem");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("FunctionButton")) << "the same can't be bought again before the answer";
  // The server's answer ends the wait, and the same goods can be bought again.
  ui.Receive(TSM_BUY_RESULT{.item_list = {{.std_id = 1002, .count = 3}}});
  ui.Click("CommonItem");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("FunctionButton"));
}

// Surplus has its own table, whose ids other publishers also give to other goods.
TEST_F(ShopMain, SellsSurplusAtItsPriceWhateverItsId) {
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 1000);
  TSM_SHOP_REFRESH1 surplus = Surplus(0, 3, {300126});
  ui.Receive(surplus);
  // The same id in another shop, at a price of 7. The dialog must take the price of the surplus,
  // like the card.
  ui.Receive(TSM_SHOP_COMMON2{.shop_id = 1002, .items_list = {{.id = 300126, .price = 7, .currency_type = 1}}});
  Open(std::string("1|3001"));
  const std::string price = ui.Text("CommonItem/Price");
  ui.Click("CommonItem");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("BuyTotal"), price);
}

TEST_F(ShopMain, ShowsTheMoneyThatSurplusCosts) {
  using namespace PROTO_ITEMPACK;
  TSM_SHOP_REFRESH1 surplus = Surplus(0, 3, {300101});
  surplus.items_list[0].currency_type = CurrencyType_BlackGold;
  ui.Receive(surplus);
  const auto tabs = OpenShopTabs();
  const auto tab = std::ranges::find(tabs, 3001u, &ShopTab::shop);
  ASSERT_NE(tab, tabs.end());
  // The goods cost black gold and a refresh costs gold. Both are shown, the money for the goods
  // first.
  EXPECT_EQ(tab->currencies, (std::vector<std::int32_t>{CurrencyType_BlackGold, CurrencyType_Gold}));
}

TEST_F(ShopMain, ARefreshWithoutEnoughGoldLeadsToItsSale) {
  // One less than a refresh costs.
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 9);
  ui.Receive(Surplus(0, 3, {300101}));
  Open(std::string("1|3001"));
  ui.Click("RefreshButton");
  ui.Step(1);
  EXPECT_FALSE(ui.Sent<TCM_REFRESH_SHOP>());
  EXPECT_TRUE(UISubsystem::IsTop<RechargeUILogic>());
}

TEST_F(ShopMain, WithoutRefreshesNoneIsFree) {
  // One refresh is said to be free, but none is left. The number left decides: no red dot and no
  // request.
  ui.Receive(Surplus(1, 0, {300101}));
  Open(std::string("1|3001"));
  EXPECT_FALSE(ui.Shown("RefreshRed"));
  ui.Click("RefreshButton");
  EXPECT_FALSE(ui.Sent<TCM_REFRESH_SHOP>());
}

// Until rank 9, new surplus only marks its own tab.
TEST_F(ShopMain, NewSurplusCallsFromTheMainScreenAtALaterRank) {
  const MainEntrance* shop = MainEntrances::Ins().Find("OldShopButton");
  ASSERT_TRUE(shop);
  GlobalDatas::Datas().SetMilitaryrank(8);
  // Other things may also mark this entrance, so the test compares with the value before instead
  // of with zero.
  const int before = shop->red();
  ui.Step(2);
  // Saves an old refresh time as the last one that the player saw, which makes the next surplus
  // count as new.
  GamePrefs::SetStringValue(GlobalDatas::Datas().Uid + "_ShopRefreshTime3001", "1");
  ui.Receive(Surplus(0, 3, {300101}));
  EXPECT_TRUE(ShopSurplus::Ins().IsRed(3001));
  EXPECT_EQ(shop->red(), before);
  GlobalDatas::Datas().SetMilitaryrank(9);
  // The rank alone makes the difference, since no new message has come.
  EXPECT_GT(shop->red(), before);

  // A new object knows nothing of the earlier one, as after a restart of the game. What it knows
  // about seen goods can only come from the saved settings, where Look has to put it.
  ShopSurplus restarted;
  restarted.Receive(Surplus(0, 3, {300101}));
  EXPECT_TRUE(restarted.IsRed(3001)) << "the player hasn't seen the goods yet";
  restarted.Look(3001);
  ShopSurplus later;
  later.Receive(Surplus(0, 3, {300101}));
  EXPECT_FALSE(later.IsRed(3001));
}

// Who lacks gold is led to its sale. Back from there, they can buy what they have chosen, and see the same goods.
TEST_F(ShopMain, GoesOnWhereThePlayerWasBeforeBuyingGold) {
  const auto back = [this] {
    // A failed assertion leaves only this lambda, and the test goes on behind the call.
    ASSERT_TRUE(UISubsystem::IsTop<RechargeUILogic>());
    UISubsystem::PopUIPlugin();
    ui.Step(1);
  };
  Open(EShopShowType::ShopUI);
  const std::string first = ui.Text("CommonItem/ItemName");
  ui.Click("Filter#2");
  const std::string filtered = ui.Text("CommonItem/ItemName");
  // Without a different first card, the check after the return couldn't tell whether the filter
  // was kept.
  ASSERT_NE(filtered, first);
  UISubsystem::PushUIPlugin<RechargeUILogic>();
  ui.Step(1);
  back();
  EXPECT_EQ(ui.Text("CommonItem/ItemName"), filtered);

  ui.Receive(Surplus(0, 3, {300126}));  // costs gold
  ui.Click("Shop3001");
  ui.Step(0.5);
  ui.Click("CommonItem");
  ui.Step(0.5);
  // The player has silver but no gold, so the dialog's button leads to the recharge screen.
  ui.Click("FunctionButton");
  ui.Step(1);
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 1000);
  back();
  // Pressed without choosing the goods again: the dialog must have come back by itself, and now
  // the gold is enough.
  ui.Click("FunctionButton");
  EXPECT_TRUE(ui.Sent<TCM_SHOP_REFRESH_BUY>());
}

// The same for the prizes of a draw, from which players look at vehicles.
TEST_F(ShopMain, ReopensThePrizesOfADraw) {
  const auto lookAtAVehicle = [this] {
    UISubsystem::PushUIPlugin<RechargeUILogic>();  // any screen will do
    ui.Step(1);
    UISubsystem::PopUIPlugin();
    ui.Step(1);
  };
  // High enough for the draws to be open.
  GlobalDatas::Datas().SetMilitaryrank(20);
  ui.Receive(TSM_SHOP_LOTTERY1{.shop_id = 2001, .lottery_list = {{.shop_id = 2001, .id = 3, .last_count = 9}}});
  ui.Receive(TSM_SHOP_LOTTERY2{.shop_id = 2002, .lottery_list = {{.shop_id = 2002, .id = 5, .last_count = 9}}});
  Open(std::string("11|2001"));
  ui.Click("TweenRight/PreviewButton");
  ui.Step(0.5);
  lookAtAVehicle();
  EXPECT_TRUE(ui.Shown("ShopPreviewUI"));
  // Once the player has closed the prizes, a return from another screen must not open them again.
  ui.Click("ShopPreviewUI/CloseButton");
  ui.Step(0.5);
  lookAtAVehicle();
  EXPECT_FALSE(ui.Shown("ShopPreviewUI"));

  ui.Click("Shop2002");
  ui.Step(0.5);
  ui.Click("PictureButton");
  ui.Step(0.5);
  lookAtAVehicle();
  EXPECT_TRUE(ui.Shown("MaterialNewLotterySub"));
  // Turning to another tab also forgets the open prizes, so coming back shows the draw itself.
  ui.Click("Shop2001");
  ui.Step(0.5);
  ui.Click("Shop2002");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("MaterialNewLotterySub"));
}

// Players who lack plans for a blueprint can buy them directly.
TEST_F(ShopMain, SellsTheItemsForBlueprints) {
  ui.Receive(TSM_SHOP_COMMON13{.shop_id = 1013, .items_list = GoodsOf(1013)});
  // The player has none of the 5 plans, so the answer is false. Shop 1013 sells them, and its
  // purchase dialog opens instead of a list of sources.
  EXPECT_FALSE(CanPayOrShowSources({{2019, 5}}, 1013));
  ui.Step(1);
  EXPECT_TRUE(ui.Shown("BuyConfirmMaterialsFrame"));
}

TEST_F(ShopMain, PurchasesFlyToTheStorage) {
  Open(EShopShowType::ShopUI);
  ui.Receive(TSM_BUY_RESULT{.item_list = {{.std_id = 1001, .count = 5}}});
  ui.Step(0.1);
  EXPECT_TRUE(ui.Shown("BoughtGlow"));
  // The glow is visible after 0.1 seconds and must be gone after 0.6.
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("BoughtGlow"));
}

}  // namespace shop_main_test
