/*
 * Tests the limited offers: the weekly ones in the shop, and the store with its bags, black gold
 * goods, timed bags and vehicles. Helpers build server messages from the game's own tables, and a
 * test sends them before or after it opens a screen. What a screen shows depends on three things:
 * the lists received, the server clock, and what the player has already looked at. Many tests
 * therefore let an offer run out with Step, or replace a list while a screen or dialog is open.
 * Purchases are checked by the request that leaves.
 */
#include "economy/shop/ShopMainUILogic.h"
#include "economy/store/NewStoreLeftTabsUILogic.h"
#include "engine/render/camera.h"
#include "engine/ui/controls/button.h"
#include "engine/ui/tween_kinds.h"
#include "protocol/PROTO_FLASHSALEGIFT.h"
#include "protocol/PROTO_SHOP.h"
#include "rules/economy/OfferRules.h"
#include "state/economy/shop/ShopOffers.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace offers_test {

using namespace PROTO_SHOP;
using NewStoreNamespace::NewStoreLeftTabsUILogic;

struct OfferScreens : testing::Test {
  OfferScreens() {
    GlobalDatas::Datas().SetMilitaryrank(12);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 1'000);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_BlackGold, 60);
  }
  // Makes a group as the server would send it, with the items that the tables give to this id, on
  // sale from now for 200,000 seconds. A purchase count needs an id that has items, since it is
  // also written to the first of them.
  static TShopRecommendInfo GroupOf(std::uint32_t id, std::uint32_t bought = 0) {
    const auto now = std::max(1u, std::uint32_t(GlobalDatas::Datas().CurServerTime()));  // 0: as the table says
    TShopRecommendInfo group{
        .shop_group = id, .buy_count = bought, .shop_reward = 0, .open_time = now, .off_time = now + 200'000};
    for (const StdShopRecommendItem& row : GetMetaDataMap<StdShopRecommendItem>())
      if (std::uint32_t(row.CommodityId) == id)
        group.items_list.push_back({.id = std::uint32_t(row.id),
                                    .buy_count = 0,
                                    .sum_count = std::uint32_t(row.sumCount),
                                    .currency_type = std::uint32_t(row.currencyType)});
    // Makes index 0 the item with the lowest id, whatever order the table has. The next line marks
    // this one as bought, so for a ladder it is the first step.
    std::ranges::sort(group.items_list, {}, &TShopItemInfo::id);
    if (bought) group.items_list[0].buy_count = bought;
    return group;
  }
  // The list is sent as whole, so offers that it doesn't name are over.
  void ReceiveWeek(std::uint32_t group, std::uint32_t bought = 0) {
    ui.Receive(TSM_SHOP_RECOMMEND1{.shop_id = 5001, .shop_items_list = {GroupOf(group, bought)}, .whole = true});
  }
  void ReceiveBags(std::uint32_t secondsOfDay = 80'000) {
    TSM_SHOP_RECOMMEND1 bags{.shop_id = 5002, .whole = true};
    for (const StdShopRecommendGroup& row : GetMetaDataMap<StdShopRecommendGroup>())
      if (row.shopID == 5002) {
        TShopRecommendInfo& group = bags.shop_items_list.emplace_back(GroupOf(std::uint32_t(row.CommodityId)));
        // Only the groups with this label are bags of the day and end early. The others keep the
        // long time from GroupOf, so a short day leaves the rest of the store untouched.
        if (row.ShopSortLabelNumber == 2001) group.off_time = group.open_time + secondsOfDay;
      }
    ui.Receive(bags);
  }
  // Fills the three shops that the store draws on: bags (5002), the vehicle (5003) and black gold
  // goods (1018). Timed bags aren't included and come from ReceiveTimedBag.
  void ReceiveStore() {
    ReceiveBags();
    ui.Receive(TSM_SHOP_RECOMMEND2{.shop_id = 5003, .shop_items_list = {GroupOf(5304)}});
    TSM_SHOP_COMMON18 black{.shop_id = 1018};
    for (const StdShopCommonItem& row : GetMetaDataMap<StdShopCommonItem>())
      if (row.shopID == 1018)
        black.items_list.push_back({.id = std::uint32_t(row.id),
                                    .buy_count = 0,
                                    .sum_count = std::uint32_t(row.sumCount),
                                    .price = std::uint32_t(row.price),
                                    .currency_type = std::uint32_t(row.currencyType)});
    ui.Receive(black);
  }
  // The bag lasts 100 seconds. Its start tells one sale from the next, which decides whether the
  // store marks it as new.
  void ReceiveTimedBag(std::uint64_t began) {
    PROTO_FLASHSALEGIFT::TSM_GIFT_LIST bags;
    bags.list.push_back(
        {.ID = 21, .Theorder = 1, .CurrencyType = 1, .CurrencyCount = 80, .SurplusTime = 100, .BeginTime = began});
    bags.list[0].MainItem.Make() = {3101, 2};
    ui.Receive(bags);
  }
  void OpenShop() {
    UISubsystem::ClearAllUI();
    // The text names the screen and then the shop: the offers of shop 5001 on screen 1.
    UISubsystem::PushUIPlugin<ShopMainUILogic>(nullptr, std::string("1|5001"));
    ui.Step(0.5);
  }
  // The target may be a number or a text, as both occur in jumps: 202001 and "202001" lead to the
  // same tab. Without one the first page opens.
  void OpenStore(Param param = {}) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<NewStoreLeftTabsUILogic>(nullptr, param);
    ui.Step(0.5);
  }
  PlayerRig ui;
};

// A step is sold once the previous one is sold out.
TEST_F(OfferScreens, LaddersLeadFromStepToStep) {
  ReceiveWeek(5103, 1);
  OpenShop();
  ui.Click("BuyButton");
  ui.Step(0.5);
  ui.Click("OKButton");
  ui.Step(0.5);
  const auto request = ui.Sent<TCM_SHOP_RECOMMEND_BUY>();
  ASSERT_TRUE(request);
  // Step 51031 has been bought, so the button must sell 51032, the next one.
  EXPECT_EQ(request->item_id, 51032u);
  EXPECT_EQ(request->group_id, 5103u);
}

// Whoever comes again sees the step that is due, not the one that they looked at last.
TEST_F(OfferScreens, LaddersOpenAtTheStepThatIsDue) {
  ReceiveWeek(5103, 1);
  // Gives the shop a second tab, to which the test can switch and come back.
  ui.Receive(TSM_SHOP_COMMON1{.shop_id = 1001});
  OpenShop();
  const std::string due = ui.Text("LadderSub/BuyButton/Price");
  ui.Click("LadderItem#4");
  // If both steps had the same price, the comparison at the end would prove nothing.
  ASSERT_NE(ui.Text("LadderSub/BuyButton/Price"), due);
  ui.Click("Shop1001");
  ui.Step(0.5);
  ui.Click("Shop5001");
  ui.Step(0.5);
  EXPECT_EQ(ui.Text("LadderSub/BuyButton/Price"), due);
}

TEST_F(OfferScreens, RewardsForSeveralAreClaimed) {
  ReceiveWeek(5108, 3);
  OpenShop();
  EXPECT_TRUE(ui.Find("RewardButton")->Get<engine::TweenPosition>()->Enabled()) << "it draws attention";
  ui.Click("RewardButton");
  ui.Step(0.5);
  ui.Click("GetButton");
  const auto request = ui.Sent<TCM_SHOP_RECOMMEND_REWARD>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->reward_id, 1u);
  // An empty whole list ends the offer while its rewards are open.
  ui.Receive(TSM_SHOP_RECOMMEND1{.shop_id = 5001, .whole = true});
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("AppUpNum")) << "the rewards close with their offer";
}

// The game's clock is up to two seconds behind the server's.
TEST_F(OfferScreens, BundlesOfTheNewDayAreThereAtOnce) {
  const std::int64_t now = 1'800'000'000;
  GlobalDatas::Datas().SetCurServerTime(now);
  ReceiveStore();
  OpenStore(202001);
  // The bags start at `now`, so for a clock that is set back by 2 seconds they lie in the future.
  // They must be shown nevertheless.
  GlobalDatas::Datas().SetCurServerTime(now - 2);
  ShopOfferEvents::Ins().OnReceiveShopRecommendUpdate();
  ui.Step(0.1);
  EXPECT_EQ(ui.Text("StoreBag/Name"), "Full tank");
}

TEST_F(OfferScreens, TheTabIsThereWhileSomethingIsOffered) {
  // Opened before any offer has come, so the tab has to be added to a shop that is already on
  // screen.
  OpenShop();
  EXPECT_FALSE(ui.Shown("Shop5001"));
  ReceiveWeek(5101);
  ui.Step(0.1);
  EXPECT_TRUE(ui.Shown("Shop5001")) << "the tab also appears while the shop is open";
}

// Links name a page and a tab. Unknown ones open the first page.
TEST_F(OfferScreens, TheStoreOpensWhereAJumpLeads) {
  ReceiveStore();
  OpenStore(std::string("202002"));
  ui.Click("OpenButton");
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("NewStoreGiftBuyDisplayFrame"));
  ui.Click("Window/BuyButton");
  const auto request = ui.Sent<TCM_SHOP_RECOMMEND_BUY>();
  ASSERT_TRUE(request);
  // Group 5211 belongs to the tab 202002, so the jump has reached the right tab and not just the
  // right page.
  EXPECT_EQ(request->group_id, 5211u);
  OpenStore(400000);
  EXPECT_TRUE(ui.Shown("ShopCommonUILogic")) << "the black gold shop";
}

// The shop's red dot leads through the store's page to the tab with the reward.
TEST_F(OfferScreens, TheTabWithARewardIsMarked) {
  // Five purchases of group 5221 have earned a reward in tab 202003. The store opens on another
  // tab, so the dot must show there.
  ui.Receive(TSM_SHOP_RECOMMEND1{.shop_id = 5002, .shop_items_list = {GroupOf(5201), GroupOf(5221, 5)}});
  OpenStore(202001);
  EXPECT_TRUE(ui.Shown("TabRed"));
  ui.Click("PageButton#2");  // folds the tabs
  // With the tabs folded, their dot would be hidden, so the page's button takes it over.
  EXPECT_TRUE(ui.Shown("PageButton#2/RedPoint"));
  OpenStore(202003);
  EXPECT_FALSE(ui.Shown("TabRed")) << "the bag itself has a red dot";
  EXPECT_TRUE(ui.Shown("RewardRed"));
}

// A bag that the player has just bought stays in its place. When they come again, it is the last one.
TEST_F(OfferScreens, BagsStayWhereTheyAreWhileThePlayerBuys) {
  const auto first = [this] { return ui.Text("StoreBag/Name"); };
  ui.Receive(TSM_SHOP_RECOMMEND1{.shop_id = 5002, .shop_items_list = {GroupOf(5201), GroupOf(5202)}});
  OpenStore(202001);
  const std::string bought = first();
  // An update names only the group that has changed. The other bag must stay, and the order too
  // until the store is opened again.
  ui.Receive(TSM_SHOP_RECOMMEND_UPDATE{.shop_id = 5002, .shop_items_list = {GroupOf(5201, 1)}});
  ui.Step(0.1);
  EXPECT_EQ(first(), bought);
  OpenStore(202001);
  EXPECT_NE(first(), bought);
}

// At midnight other lists may come before the new bags of the day.
TEST_F(OfferScreens, TheStoreStaysOnTheBagsOfTheDayOverMidnight) {
  // The first tab button is that of today's bags. The search can come back empty while the tabs
  // are rebuilt, so the node is checked before its button.
  const auto showsToday = [this] {
    const Ref<engine::Node> today = ui.Find("TabButton");  // a chosen tab can't be pressed
    return today && !today->Get<engine::Button>()->IsEnabled();
  };
  ReceiveBags(3);
  OpenStore(std::string("202001"));
  ui.Click("OpenButton");
  // Five seconds pass, but the day's bags last only three: they have run out and nothing new has
  // come yet.
  ui.Step(5);
  // A list for another shop refreshes the screen in between. The store must neither leave the tab
  // nor close the open bag because of it.
  ReceiveWeek(5101);
  ui.Step(0.5);
  ReceiveBags();
  ui.Step(0.5);
  EXPECT_TRUE(ui.Shown("NewStoreGiftBuyDisplayFrame"));
  EXPECT_TRUE(showsToday());
}

// Expired bags disappear from the store without a message from the server.
TEST_F(OfferScreens, TimedBagsAreSoldUntilTheyEnd) {
  ReceiveStore();
  ReceiveTimedBag(1);
  OpenStore(300000);
  ui.Click("OpenButton");
  ui.Step(0.5);
  ui.Click("Window/BuyButton");
  const auto request = ui.Sent<PROTO_FLASHSALEGIFT::TCM_GET>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->ID, 21u);
  // One second longer than the bag lasts. No message comes, so the store has to notice the end by
  // itself.
  ui.Step(101);
  EXPECT_FALSE(ui.Shown("NewStoreGiftBuyDisplayFrame"));
  EXPECT_TRUE(ui.Shown("ShopCommonUILogic")) << "back to the first page";
}

// The message of the server may come half a minute later.
TEST_F(OfferScreens, TheVehiclesPageClosesWhenItsOfferEnds) {
  ReceiveStore();
  TShopRecommendInfo group = GroupOf(5304);
  // The same vehicle as in ReceiveStore, but with 3 seconds left. The 5 seconds below go past its
  // end.
  group.off_time = group.open_time + 3;
  ui.Receive(TSM_SHOP_RECOMMEND2{.shop_id = 5003, .shop_items_list = {group}});
  OpenStore(600000);
  EXPECT_TRUE(ui.Shown("VehiclePlate"));
  ui.Step(5);
  EXPECT_FALSE(ui.Shown("VehiclePlate"));
  EXPECT_TRUE(ui.Shown("ShopCommonUILogic")) << "back to the first page";
}

// All vehicles cost the same, and the next one may come while the player is asked about this one.
TEST_F(OfferScreens, TheAnswerIsForTheVehicleThatThePlayerSaw) {
  ReceiveStore();
  OpenStore(600000);
  ui.Click("Bag/BuyButton");
  ui.Step(0.5);
  TShopRecommendInfo next = GroupOf(5305);
  next.open_time += 100;
  // The whole list holds only 5305, so 5304 is gone while the question about it is still open.
  ui.Receive(TSM_SHOP_RECOMMEND2{.shop_id = 5003, .shop_items_list = {next}, .whole = true});
  ui.Click("OKButton");
  ui.Step(1);
  // The first answer was meant for 5304, so it must buy nothing. It leads to a new question, and
  // the second answer buys 5305.
  EXPECT_FALSE(ui.Sent<TCM_SHOP_RECOMMEND_BUY>());
  ui.Click("OKButton");
  ui.Step(0.5);
  const auto request = ui.Sent<TCM_SHOP_RECOMMEND_BUY>();
  ASSERT_TRUE(request) << "the player is asked again";
  EXPECT_EQ(request->group_id, 5305u);
}

// The vehicle's page has used the hall's camera, and the other pages cover the hall.
TEST_F(OfferScreens, TheHallIsNotDrawnBehindTheStore) {
  ReceiveStore();
  // Gives the layers that the hall's camera draws, after a second for screens to settle.
  const auto drawn = [this] {
    ui.Step(1);
    return GameActor::GetCachedCamera()->mask;
  };
  drawn();
  OpenStore();
  // The mask while the first page covers the hall. Coming back from the vehicle's page must
  // restore the same value.
  const int covered = drawn();
  OpenStore(600000);
  ui.Click("PageButton#1");
  EXPECT_EQ(drawn(), covered);
}

// Also for players who come only on weekends, when there are always some.
TEST_F(OfferScreens, TimedBagsAreMarkedAsNewEachTime) {
  ReceiveStore();
  for (const std::uint64_t began : {1000, 2000}) {
    ReceiveTimedBag(began);
    OpenStore();
    EXPECT_TRUE(ui.Shown("NewTag")) << began;
    // Looking at the page of timed bags takes the mark away; merely opening the store doesn't. The
    // store is then opened again to see the result.
    OpenStore(300000);
    OpenStore();
    EXPECT_FALSE(ui.Shown("NewTag")) << began;
  }
  // This sale began at 1000, before the one at 2000 that the player has seen. An older start isn't
  // new, even though the list has changed.
  ReceiveTimedBag(1000);
  OpenStore();
  EXPECT_FALSE(ui.Shown("NewTag")) << "the newest bag has been bought";
}

// All bags can be reached, however many there are.
TEST_F(OfferScreens, ManyBagsScroll) {
  TSM_SHOP_RECOMMEND1 bags{.shop_id = 5002};
  // The same group 30 times: each entry gets a card of its own, and the eighth must exist as well.
  for (int i = 0; i < 30; ++i) bags.shop_items_list.push_back(GroupOf(5202));
  ui.Receive(bags);
  ui.Pictures("store-many", [this] { OpenStore(202001); });
  OpenStore(202001);
  EXPECT_TRUE(ui.Shown("StoreBag#8"));
}

TEST_F(OfferScreens, LookGood) {
  for (const std::uint32_t group : {5101u, 5102u, 5103u, 5104u}) {
    // Group 5102 is shown untouched, the others after one purchase.
    ReceiveWeek(group, group == 5102 ? 0 : 1);
    ui.Pictures("offer" + std::to_string(group), [this] { OpenShop(); });
  }
  ReceiveStore();
  ui.Pictures("store", [this] { OpenStore(); });
  ui.Pictures("store-day", [this] { OpenStore(202001); });
  ui.Pictures("store-vehicle", [this] { OpenStore(600000); });
  ui.Pictures("store-bag", [this] {
    OpenStore(202002);
    ui.Click("OpenButton");
  });
}

}  // namespace offers_test
