// What shops, offers and VIP levels make of tables and messages that our own server never has.
#include "economy/bluevip/BlueVipDatas.h"
#include "economy/giftbags/TimedBagUILogic.h"
#include "economy/recharge/DailyRechargeUILogic.h"
#include "economy/recharge/SingleFirstRechargeUILogic.h"
#include "economy/shop/Offer.h"
#include "economy/shop/ShopTab.h"
#include "economy/shop/screens/CommonItem.h"
#include "economy/shop/screens/ShopRecommendUILogic.h"
#include "economy/store/StorePage.h"
#include "economy/vip/VipUILogic.h"
#include "protocol/PROTO_ACTIVITY.h"
#include "protocol/PROTO_CARD.h"
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_FLASHSALEGIFT.h"
#include "protocol/PROTO_RECHARGEEVERYDAY.h"
#include "protocol/PROTO_SELECT_PACKET.h"
#include "rules/economy/CapsuleRules.h"
#include "rules/economy/GoodsPrice.h"
#include "rules/economy/VipRewards.h"
#include "state/economy/giftbags/GiftOfChoiceDatas.h"
#include "state/economy/giftbags/TimedBagDatas.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "state/economy/recharge/FirstRechargeDataManager.h"
#include "state/economy/shop/ShopLotteries.h"
#include "state/economy/vip/VipDatas.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_guide.h"
#include "tables/rows_lottery.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/jumps/UICommon.h"
#include "widgets/offers/Paying.h"

namespace other_publishers_test {

using Others = TestTables::Others;

// The first line of a test table names the columns and each further line is a row. Tables that
// aren't given keep the rows of the game.
TEST(VipOfOtherPublishers, CountsPointsByTheirRateAndTakesPackagesFromTheServer) {
  using namespace PROTO_VIP;
  PlayerRig ui;
  // Level 1 needs 1000 points. The player has 250, so 750 are missing, and at 10 points for each
  // unit of money this makes 75.
  const TestTables tables({{&StdVip::kClass, "vipIndex vipLv lvUpNeedExp expRate\n1 0 1000 10\n2 1 0 10\n"}},
                          Others::OfTheGame);
  TSM_VIP_INFO info{.level = 0, .exp = 250};
  // Both packages come with the message alone: the table above has no columns for items.
  info.list = {
      {.level = 0, .FreeList = {{.ItemID = 1001, .ItemCount = 3}}, .BuyList = {{.ItemID = 1002, .ItemCount = 1}}}};
  ui.Receive(info);
  UISubsystem::PushUIPlugin<VipUILogic>();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("NeedTip"), "Spend $75 more to become VIP 1");
  // The sign of the currency comes from the list of charge items. The same VIP state is sent again
  // afterwards, so that the label is written anew with it.
  ui.Receive(PROTO_CHARGE::TSM_CHARGE_ITEM{.Items = {{.ItemID = "1", .PriceType = "CNY", .Price = 600}}});
  ui.Receive(info);
  EXPECT_EQ(ui.Text("NeedTip"), "Spend ¥75 more to become VIP 1");
  // 500 of the 1000 points are missing now, which makes 50.
  ui.Receive(TSM_VIP_UPDATE_LV{.level = 0, .exp = 500});
  EXPECT_EQ(ui.Text("NeedTip"), "Spend ¥50 more to become VIP 1");
  // An empty row has an expRate of 0. The points are then taken as cents, and nothing is divided
  // by the rate.
  EXPECT_EQ(VipRewards::Cents({}, 98), 98u) << "without a rate";
  EXPECT_TRUE(VipDatas::Ins().DidVipAwardNotGet(0)) << "the table needn't list it";
  ui.Click("GetButton");
  EXPECT_TRUE(ui.Sent<TCM_GET_PACKAGE>());
  ui.Click("BuyButton");
  EXPECT_TRUE(ui.Sent<TCM_BUY_PACKAGE>()) << "this one has no price, either";
}

TEST(BlackGoldOfOtherPublishers, NeedsNoShop) {
  PlayerRig ui;
  // The only row sells item 1001 for an ordinary currency and doesn't mention the charge item,
  // which must be listed nevertheless.
  const TestTables tables({{&StdShopCommonItem::kClass, "id shopID itemID currencyType\n911 1001 1001 1\n"}},
                          Others::OfTheGame);
  ui.Receive(PROTO_CHARGE::TSM_CHARGE_ITEM{.Items = {{.ItemID = "1", .BlackGold = 60, .ShowType = 1}}});
  EXPECT_EQ(ChargeDatas::Ins().GetChargeBlackGoldItemList().size(), 1u);
}

TEST(ConditionsOfOtherPublishers, EndAtTheFirstEmptyOne) {
  StdShopCommonItem goods;
  int asked = 0;
  // Refuses whatever it is asked and counts the calls: asked is at least 1 when it is compared
  // with 0.
  const auto none = [&asked](ShopCondition, std::int32_t) { return ++asked == 0; };
  // condition1 is still 0, so the list ends before this condition. The goods are available and the
  // callback isn't called.
  goods.condition2 = 2;
  EXPECT_TRUE(MeetsAll(goods, none));
  EXPECT_EQ(asked, 0);
  goods.condition1 = 1;
  EXPECT_FALSE(MeetsAll(goods, none));
}

TEST(FirstPaymentOfOtherPublishers, IsOfferedWithoutDates) {
  PlayerRig ui;
  ui.Receive(PROTO_CHARGE::TSM_CHARGE_ITEM{.Items = {{.ItemID = "1", .InsideID = 401}}});
  // The entry names its row and nothing else, and the offer has to count as open all the same.
  ui.Receive(PROTO_CARD::TSM_FIRST_RECHARGE_LIST{.recharge_list = {{.stdid = 1}}});
  EXPECT_TRUE(FirstRechargeDataManager::Ins().IsOpen(FirstRechargeType::E_FirstRecharge));
}

TEST(FirstPaymentOfOtherPublishers, PresentsAVehicle) {
  PlayerRig ui;
  // The row has a vehicleTip1 but no column for a second tip, so the screen must hide the label
  // for that one.
  const TestTables tables(
      {{&StdFirstrecharge::kClass,
        "ID type StdFirstrechargeAward Title vehicleName vehicleTip1 vehicleBg1 vehicleBg2\n"
        "1 1 2 ID_Payment_First ID_Vehicle_110050 ID_Vehicle_110051 payment_first payment_event\n"}},
      Others::OfTheGame);
  ui.Receive(PROTO_CARD::TSM_FIRST_RECHARGE_LIST{.recharge_list = {{.stdid = 1}}});
  ui.Pictures("first payment with a vehicle", [&] {
    UISubsystem::PushUIPlugin<SingleFirstRechargeUILogic>();
    ui.Step(0.6);
  });
  UISubsystem::PushUIPlugin<SingleFirstRechargeUILogic>();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("FeaturedVehicle"), L("ID_Vehicle_110050"));
  EXPECT_TRUE(ui.Shown("VehicleTip1"));
  EXPECT_FALSE(ui.Shown("VehicleTip2"));
  EXPECT_EQ(ui.Problems(), "");
}

TEST(GiftsOfTheDayOfOtherPublishers, CanBeASingleWeapon) {
  PlayerRig ui;
  // Three names have to match: Recharge in this row, the activity_tag of the charge item, and the
  // chargeid in the list of the day are all "gift".
  const TestTables tables(
      {{&StdGift::kClass, "id name describe Recharge itemid1 count1\n81 ID_Bag_1 ID_Bag_2 gift 5304 1\n"}},
      Others::OfTheGame);
  ui.Receive(PROTO_CHARGE::TSM_CHARGE_ITEM{
      .Items = {{.ItemID = "1", .PriceType = "USD", .Price = 99, .activity_tag = "gift"}}});
  ui.Receive(PROTO_RECHARGEEVERYDAY::TSM_CHARGEINFO{.recharge_list = {{.giftid = 81, .chargeid = "gift"}}});
  ui.Pictures("a weapon as the gift of the day", [&] {
    UISubsystem::PushUIPlugin<DailyRechargeUILogic>();
    ui.Step(0.6);
  });
  EXPECT_EQ(ui.Text("OneAvailable/ItemCount"), "Autocannon · Amount: 1");
  EXPECT_EQ(ui.Text("ProfitLabel"), "") << "the table doesn't say what it is worth";
}

TEST(ShopsOfOtherPublishers, HaveATabForVipPlayers) {
  PlayerRig ui;
  // The tab leads to shop 4001, whose row asks for VIP level 3. Level 2 is therefore tried first
  // as the nearest one that must not see it.
  const TestTables tables({{&StdShopRank::kClass, "index id location sequence name\n1 4001 1 1 ID_Vip\n"},
                           {&StdShopVIP::kClass, "id condition1 param1\n4001 2 3\n"}},
                          Others::OfTheGame);
  ui.Receive(PROTO_VIP::TSM_VIP_INFO{.level = 2});
  EXPECT_TRUE(OpenShopTabs().empty());
  ui.Receive(PROTO_VIP::TSM_VIP_INFO{.level = 3});
  EXPECT_EQ(OpenShopTabs().size(), 1u);
}

TEST(OffersOfOtherPublishers, AreSoldOutWhenTheServerSaysSo) {
  PlayerRig ui;
  const TestTables tables({{&StdShopRecommendGroup::kClass, "CommodityId shopID CommodityType Switch\n71 5001 4 1\n"},
                           {&StdShopRecommendItem::kClass, "id itemId1 count1 currencyType Price\n711 1001 2 1 5\n"}},
                          Others::OfTheGame);
  // The shop of the call decides how a reached limit is treated, whatever shopID the table has.
  // With 5 of 5 bought, 5001 marks the goods as done, 5002 keeps showing them but blocks the
  // price, and 5003 doesn't block it.
  const auto offer = [](std::uint32_t bought, std::uint32_t most, std::uint32_t shop = 5001) {
    return OfferOf(shop, {.shop_group = 71, .items_list = {{.id = 711, .buy_count = bought, .sum_count = most}}});
  };
  // A sum_count of 0 means no limit, so 9 purchases don't exhaust it.
  EXPECT_EQ(offer(9, 0)->goods.done, "") << "can be bought repeatedly, without a limit";
  EXPECT_EQ(offer(9, 0)->goods.left, "Purchases: 9");
  EXPECT_EQ(offer(2, 5)->goods.left, Format(L("ID_ShopRecom_Purchased1"), 2, 5));
  EXPECT_NE(offer(5, 5)->goods.done, "");
  EXPECT_EQ(offer(5, 5, 5002)->goods.done, "") << "the store goes on showing it";
  EXPECT_NE(offer(5, 5, 5002)->goods.price.blocked, "") << "nobody may pay for one more";
  EXPECT_EQ(offer(5, 5, 5003)->goods.price.blocked, "");
}

TEST(OffersOfOtherPublishers, StateTheirDiscountInPlayMoney) {
  PlayerRig ui;
  // discount is the part still to be paid, in ten-thousandths: 8500 is 85%, hence -15%. No charge
  // item has been received, so the tag can't depend on a known price.
  const TestTables tables(
      {{&StdShopRecommendGroup::kClass, "CommodityId shopID CommodityType Switch\n71 5001 3 1\n"},
       {&StdShopRecommendItem::kClass, "id itemId1 count1 discount Recharge\n711 1001 2 8500 offer.week\n"}},
      Others::OfTheGame);
  const auto offer = OfferOf(5001, {.shop_group = 71, .items_list = {{.id = 711}}});
  EXPECT_EQ(offer->goods.tags, std::vector<std::string>{"-15%"});
}

TEST(OffersOfOtherPublishers, ShowThePicturesOfTheirTables) {
  PlayerRig ui;
  // The row of 712 ends before the last two columns, so this bag has neither a picture nor a
  // corner sign of its own.
  const TestTables tables(
      {{&StdShopRecommendGroup::kClass,
        "CommodityId shopID CommodityType Switch signBG2\n71 5001 2 1 GUI/Textures/payment_event\n"},
       {&StdShopRecommendItem::kClass,
        "id name itemId1 count1 currencyType Price SmallSignBG sign\n"
        "711 ID_Bag_1 1001 2 1 5 GUI/Textures/payment_first tick\n712 ID_Bag_2 1002 2 1 5\n"}},
      Others::OfTheGame);
  GlobalDatas::Datas().SetMilitaryrank(12);
  const ShopOffers::Group both{.shop_group = 71, .items_list = {{.id = 711}, {.id = 712}}};
  // Index 1 is the second bag, 712. Without a picture of its own it takes signBG2 from the group.
  EXPECT_EQ(OfferOf(5001, both, 1)->goods.picture, "GUI/Textures/payment_event");
  ui.Receive(PROTO_SHOP::TSM_SHOP_RECOMMEND1{.shop_id = 5001, .shop_items_list = {both}});
  ui.Pictures("offers with pictures", [&] {
    UISubsystem::PushUIPlugin<ShopRecommendUILogic>(nullptr, 5001);
    ui.Step(0.6);
  });
  UISubsystem::PushUIPlugin<ShopRecommendUILogic>(nullptr, 5001);
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("ItemFrame#1/Picture"));
  EXPECT_TRUE(ui.Shown("ItemFrame#1/CornerSign"));
  EXPECT_FALSE(ui.Shown("ItemFrame#2/CornerSign"));
}

TEST(OffersOfOtherPublishers, ShowTheirFullPriceAndDiscount) {
  PlayerRig ui;
  // Groups 71 and 72 differ only in their CommodityType, and bags 711 and 712 in how they are
  // paid: the first for 60 instead of 80, the second with play money. The lambda below combines
  // them freely.
  const TestTables tables(
      {{&StdShopRecommendGroup::kClass,
        "CommodityId shopID CommodityType name Switch\n71 5001 1 ID_Offer_Crew 1\n72 5001 2 ID_Offer_Crew 1\n"},
       {&StdShopRecommendItem::kClass,
        "id name currencyType OriginalPrice1 Price discount Recharge\n"
        "711 ID_Offer_Looks 1 80 60 0 -\n712 ID_Offer_Looks 0 0 0 8500 offer.bag\n"}},
      Others::OfTheGame);
  const auto offer = [](std::uint32_t shop, std::uint32_t group, std::uint32_t bag) {
    return OfferOf(shop, {.shop_group = group, .items_list = {{.id = bag}}})->goods;
  };
  EXPECT_EQ(offer(5001, 71, 711).price.before, 80);
  // The discount of 711 is 0, so the store leaves out the 80 which the other shop displays.
  EXPECT_EQ(offer(5002, 71, 711).price.before, 0) << "the store only compares the prices of reduced bags";
  EXPECT_EQ(offer(5001, 71, 712).tags, std::vector<std::string>{"-15%"}) << "of a price in play money";
  EXPECT_EQ(offer(5001, 71, 711).name, L("ID_Offer_Crew")) << "a single bag is called like its group";
  // CommodityType 2 keeps the name of the bag, whereas type 1 above takes that of the group.
  EXPECT_EQ(offer(5001, 72, 711).name, L("ID_Offer_Looks"));
}

TEST(OffersOfOtherPublishers, AreNotThoseOfAnotherPage) {
  PlayerRig ui;
  // The second group is received with bag 712, which has no row. Its page therefore has nothing to
  // sell, and the button of the first page must not remain on it.
  const TestTables tables(
      {{&StdShopRecommendGroup::kClass, "CommodityId shopID CommodityType Switch Sort\n71 5001 1 1 1\n72 5001 1 1 2\n"},
       {&StdShopRecommendItem::kClass, "id itemId1 count1 currencyType Price\n711 1001 2 1 5\n"}},
      Others::OfTheGame);
  GlobalDatas::Datas().SetMilitaryrank(12);
  ui.Receive(PROTO_SHOP::TSM_SHOP_RECOMMEND1{.shop_id = 5001,
                                             .shop_items_list = {{.shop_group = 71, .items_list = {{.id = 711}}},
                                                                 {.shop_group = 72, .items_list = {{.id = 712}}}}});
  UISubsystem::PushUIPlugin<ShopRecommendUILogic>(nullptr, 5001);
  ui.Step(0.6);
  EXPECT_TRUE(ui.Shown("RepeatSub/BuyButton"));
  ui.Click("RightPageButton");
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("RepeatSub/BuyButton")) << "the tables don't have its goods";
}

// Tables shared by the tests below. Shop 5004 has its condition in the second place, and 5002 has
// a tab and a group but no row in StdShopRecommend. The groups differ in whether they have dates.
struct OffersOfOthers : testing::Test {
  PlayerRig ui;
  const TestTables tables{
      {{&StdShopRecommend::kClass, "id condition1 param1 condition2 param2\n5003 1 1 0 0\n5004 0 0 1 9\n"},
       {&StdShopRank::kClass,
        "index id Subtypes sequence location name FunctionOpen\n"
        "1 3002 0 1 1 ID_Shop 0\n2 5004 0 2 1 ID_Shop 0\n3 5002 0 3 1 ID_Shop 0\n"},
       {&StdShopRecommendGroup::kClass,
        "CommodityId shopID CommodityType Switch OpenTime OffTime\n"
        "71 5004 1 1\n72 5004 1 1 2036-01-01\n73 5003 1 1\n74 5003 1 1 2020-01-01 2037-01-01\n75 5002 1 1\n"}},
      Others::OfTheGame};
  // All groups get the same bag, because these tests look at shops and groups, not at what is in a
  // bag.
  void Receive(std::uint32_t shop, std::vector<std::uint32_t> groups) {
    PROTO_SHOP::TSM_SHOP_RECOMMEND1 message{.shop_id = shop};
    for (const std::uint32_t group : groups)
      message.shop_items_list.push_back({.shop_group = group, .items_list = {{.id = 711}}});
    ui.Receive(message);
  }
};

TEST_F(OffersOfOthers, HaveATabInWhicheverShopTheyAre) {
  // Rank 9 is exactly what the condition of 5004 asks for.
  GlobalDatas::Datas().SetMilitaryrank(9);
  Receive(5004, {71});
  Receive(5002, {75});
  const auto tabs = OpenShopTabs();
  ASSERT_EQ(tabs.size(), 2u) << "only the store sells the bags of 5002";
  // 3002 has its tab without any message about it. The order follows the sequence column, 1 before
  // 2.
  EXPECT_EQ(tabs[0].shop, 3002u);
  EXPECT_EQ(tabs[1].shop, 5004u);
}

TEST_F(OffersOfOthers, OpenWithTheirShopAndAtTheirDate) {
  // The clock stands after the opening of group 74 and before that of group 72, so the first is on
  // sale and the second isn't yet.
  GlobalDatas::Datas().SetCurServerTime(1'800'000'000);
  Receive(5004, {71, 72});
  GlobalDatas::Datas().SetMilitaryrank(8);
  // An empty first condition doesn't end the list for these shops, unlike for the goods in
  // EndAtTheFirstEmptyOne: rank 8 is refused because of param2, which is 9.
  EXPECT_FALSE(ShopOffers::Ins().Sells(5004)) << "its only condition is the second one";
  GlobalDatas::Datas().SetMilitaryrank(9);
  EXPECT_EQ(ShopOffers::Ins().GetShopRecommendInfos(5004).size(), 1u) << "the other one begins later";
  // Group 73 has no dates and 74 has both, so 74 is the one that counts.
  Receive(5003, {73, 74});
  EXPECT_EQ(ShopOffers::Ins().GetShopRecommendInfos(5003).size(), 1u) << "vehicles are only sold between two dates";
  Receive(5002, {75});
  EXPECT_FALSE(ShopOffers::Ins().Sells(5002)) << "the tables don't have this shop";
}

TEST(TimedBagsOfOtherPublishers, HangInTheirTab) {
  PlayerRig ui;
  // The only bag belongs to label 3001. The label 3002 would be sorted before it, but has no bag
  // and must not become a tab.
  const TestTables tables(
      {{&StdFlashgift::kClass, "id describe1 ShowControl ShopSortLabelNumber\n81 ID_Bag_1 0 3001\n"},
       {&StdShopSort::kClass,
        "ID type labelName labelNumber sort\n1 3 ID_Store_Day 3001 2\n2 3 ID_Store_Week 3002 1\n3 4 ID_Store_Day 4001 "
        "1\n"}},
      Others::OfTheGame);
  PROTO_FLASHSALEGIFT::TSM_GIFT_LIST bags;
  bags.list.push_back({.ID = 81, .CurrencyType = 1, .CurrencyCount = 80, .SurplusTime = 100});
  bags.list[0].MainItem.Make() = {3101, 2};
  // The item with id 0 ends the list, so 1002 behind it is dropped. The main item is put in front
  // of the others.
  bags.list[0].OtherItem = {{1001, 5}, {0, 9}, {1002, 1}};
  ui.Receive(bags);
  EXPECT_EQ(TimedBagDatas::Ins().Find(81)->items, (Items{{3101, 2}, {1001, 5}})) << "an empty place ends the list";
  const auto pages = OpenStorePages();
  const auto timed = std::ranges::find(pages, ENewStoreType::XianShi, &StorePage::type);
  // Asserted, because the iterator is read next.
  ASSERT_NE(timed, pages.end());
  ASSERT_EQ(timed->Tabs().size(), 1u);
  EXPECT_EQ(timed->Tabs()[0]->labelNumber, 3001);
  EXPECT_TRUE(StorePage{.type = ENewStoreType::RenXuan}.Tabs().empty()) << "they would all open the same page";
}

TEST(TimedBagsOfOtherPublishers, SayWhatTheyHaveCostInPlayMoney) {
  PlayerRig ui;
  const TestTables tables({{&StdFlashgift::kClass, "id describe1\n81 ID_Bag_1\n"}}, Others::OfTheGame);
  // The bag finds this charge item through RMBID, which equals its activity_tag. 7900 cents are
  // the price to be paid now.
  ui.Receive(PROTO_CHARGE::TSM_CHARGE_ITEM{
      .Items = {{.ItemID = "1", .PriceType = "USD", .Price = 7900, .activity_tag = "bag"}}});
  // CurrencyCount is the price before the reduction: 80% of 99 is 79.2, about the 79.00 of the
  // charge item.
  ui.Receive(
      PROTO_FLASHSALEGIFT::TSM_GIFT_LIST{.list = {{.ID = 81, .CurrencyCount = 99, .Discount = 8000, .RMBID = "bag"}}});
  EXPECT_EQ(GoodsOf(*TimedBagDatas::Ins().Find(81)).price.beforeText, "$99");
}

TEST(TimedBagsOfOtherPublishers, UnlockAFunctionWhileTheyAreOffered) {
  PlayerRig ui;
  // Both functions need level 30. The column Jump_In ties bag 81 to function 84 and bag 82 to
  // function 57.
  const TestTables tables(
      {{&StdFlashgift::kClass, "id ShowControl Jump_In template title\n81 1 84 2 ID_Bag_1\n82 2 57\n"},
       {&StdFunctionOpen::kClass, "ID level\n57 30\n84 30\n"}},
      Others::OfTheGame);
  // Level 5 is far below 30, so it must be the bags that open the functions.
  FunctionUnlockManager::Init(5);
  const auto open = [](FunctionType one) { return FunctionUnlockManager::QueryFunctionUnlockState(int(one)); };
  EXPECT_FALSE(open(FunctionType::GiftOfChoice));
  ui.Receive(PROTO_FLASHSALEGIFT::TSM_GIFT_LIST{.list = {{.ID = 81, .SurplusTime = 100}, {.ID = 82}}});
  EXPECT_TRUE(open(FunctionType::GiftOfChoice));
  EXPECT_TRUE(open(FunctionType::LifeLongCard198)) << "its bag is shown nowhere";
  UISubsystem::PushUIPlugin<TimedBagUILogic>();
  ui.Step(0.6);
  EXPECT_EQ(ui.Text("Name"), L("ID_Bag_1")) << "a bag without items, called by its title";
  EXPECT_FALSE(ui.Shown("BuyButton")) << "without its price in play money it isn't sold, nor is it free";
  // Deleting the bag locks its function again, so the state isn't kept from the time of the offer.
  ui.Receive(PROTO_FLASHSALEGIFT::TSM_GIFT_DEL{.ID = 81});
  EXPECT_FALSE(open(FunctionType::GiftOfChoice));
}

TEST(TimedBagsOfOtherPublishers, AreWhereTheirJumpsLead) {
  PlayerRig ui;
  // The jump carries the id of a bag, 82, as its param.
  const TestTables tables({{&StdFlashgift::kClass, "id ShowControl describe1\n81 1 ID_Bag_1\n82 1 ID_Bag_2\n"},
                           {&StdQuickJump::kClass, "id script_name param\n44 TimedBagUILogic 82\n"}},
                          Others::OfTheGame);
  // A jump to a bag needs one to show, so without any the screen must stay closed.
  UICommon::ShowQuickUI({QUI_TimedBag1});
  ui.Step(0.6);
  EXPECT_FALSE(UISubsystem::IsTop<TimedBagUILogic>()) << "there are none";
  ui.Receive(PROTO_FLASHSALEGIFT::TSM_GIFT_LIST{.list = {{.ID = 81}, {.ID = 82}}});
  UICommon::ShowQuickUI({QUI_TimedBag1});
  ui.Step(0.6);
  ASSERT_TRUE(UISubsystem::IsTop<TimedBagUILogic>());
  // 82 is the second bag in the list. Its name shows that the param was used and not simply the
  // first entry.
  EXPECT_EQ(ui.Text("Name"), L("ID_Bag_2"));
}

TEST(GoodsOfOtherPublishers, ComeAgainAfterAnyTimeAndMayBeFree) {
  using namespace PROTO_SHOP;
  PlayerRig ui;
  // 2592000 seconds are 30 days of 86400, which the label gives as "every 30d".
  const TestTables tables({{&StdShopCommonItem::kClass,
                            "id shopID itemID count sumCount currencyType price ResetBuyTime\n"
                            "911 1001 1001 1 3 1 1 2592000\n"}},
                          Others::OfTheGame);
  GlobalDatas::Datas().SetMilitaryrank(9);
  // Half of the price of 1 is 0.5, which becomes 0 by the rounding tested in
  // CostWhatTheirServersCalculate. The player has been given no gold, so the request can go out
  // only if 0 counts as payable.
  ui.Receive(TSM_SHOP_COMMON1{
      .shop_id = 1001, .items_list = {{.id = 911, .sum_count = 3, .discount = 5000, .price = 1, .currency_type = 1}}});
  ASSERT_TRUE(ShopUI::OfferToBuy(1001, 1001));
  ui.Step(1);
  EXPECT_EQ(ui.Text("LeftCount"), "3 left (every 30d)");
  EXPECT_EQ(ui.Text("BuyTotal"), "0");
  ui.Click("FunctionButton");
  EXPECT_TRUE(ui.Sent<TCM_SHOP_COMMON_BUY>()) << "without any gold";
}

// In single precision, 18.9 - 0.4 is exactly 18.5, which becomes 18.
TEST(GoodsOfOtherPublishers, CostWhatTheirServersCalculate) {
  // A discount of 0 leaves the price as it is. Otherwise 0.4 is taken off the reduced price and
  // the rest is rounded, a half to the even number: 99 at 80% is 79.2, then 78.8, then 79. At 89%,
  // 10 gives 8.9, then 8.5 and 8, but at 99% it gives 9.9, then 9.5 and 10.
  EXPECT_EQ(GoodsPrice(120, 0), 120);
  EXPECT_EQ(GoodsPrice(99, 8000), 79);
  EXPECT_EQ(GoodsPrice(10, 8900), 8);
  EXPECT_EQ(GoodsPrice(10, 9900), 10);
  EXPECT_EQ(GoodsPrice(21, 9000), 18);
}

TEST(GoodsOfOtherPublishers, MayCostMoneyThatOnlyTheirServerCounts) {
  using namespace PROTO_SHOP;
  PlayerRig ui;
  const TestTables tables({{&StdShopCommonItem::kClass, "id shopID itemID count\n911 1001 1001 1\n"}},
                          Others::OfTheGame);
  GlobalDatas::Datas().SetMilitaryrank(9);
  // The player never receives an amount of this currency, so the client can't know whether 5 are
  // there. It has to send the request and leave the decision to the server.
  ui.Receive(TSM_SHOP_COMMON1{
      .shop_id = 1001,
      .items_list = {{.id = 911, .price = 5, .currency_type = PROTO_ITEMPACK::CurrencyType_Electronic}}});
  ASSERT_TRUE(ShopUI::OfferToBuy(1001, 1001));
  ui.Step(1);
  ui.Click("FunctionButton");
  EXPECT_TRUE(ui.Sent<TCM_SHOP_COMMON_BUY>());
  EXPECT_TRUE(CanPayOrShowSources({{MoneyItem(PROTO_ITEMPACK::CurrencyType_Electronic), 5}}))
      << "nor are new goods, bags and missing items refused";
}

TEST(TimedBagsOfOtherPublishers, PraiseWhatTheirTablesPraise) {
  PlayerRig ui;
  const TestTables tables(
      {{&StdFlashgift::kClass,
        "id describe1 Thenumerica_Max label\n91 ID_Bag_1 99 1\n92 ID_Bag_2 99 1\n93 ID_Bag_3 99 2\n"}},
      Others::OfTheGame);
  PROTO_FLASHSALEGIFT::TSM_GIFT_LIST bags;
  // Theorder falls from 8 to 6 while the ids rise from 91 to 93, so the two orders can be told
  // apart.
  for (const std::uint32_t id : {91u, 92u, 93u})
    bags.list.push_back({.ID = id, .Theorder = 99 - id, .CurrencyType = 1, .CurrencyCount = 80, .OpenGiftType = 5});
  ui.Receive(bags);
  UISubsystem::PushUIPlugin<TyroLevelBagNewUILogic>();
  ui.Step(0.6);
  // The first tab is open from the start and so already seen; that is why it has its label from
  // the table and the second still says NEW.
  EXPECT_EQ(ui.Text("TabItem#1/New"), "HOT");
  EXPECT_EQ(ui.Text("TabItem#2/New"), "NEW") << "until the player has seen it";
  ui.Click("TabItem#3");
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("TabItem#3/New"), "VALUE");
}

TEST(DrawsOfOtherPublishers, TakeTheTicketsOfTheirTable) {
  using namespace PROTO_SHOP;
  PlayerRig ui;
  // Draw 5 can be paid with 60 gold or with two of item 1003. Draw 51 has no currency and a price
  // of 0, so a ticket is the only way to pay for it.
  const TestTables tables({{&StdShopLotteryDrop::kClass,
                            "id shopID lotteryType currencyType ItemId ItemQuantity price Subtypes VehicleType\n"
                            "5 2002 1 1 1003 2 60 1 1\n51 2002 1 0 1003 1 0 4 0\n"}},
                          Others::OfTheGame);
  ui.Receive(TSM_SHOP_LOTTERY2{.shop_id = 2002,
                               .lottery_list = {{.shop_id = 2002, .id = 5, .last_count = 9, .price = 60},
                                                {.shop_id = 2002, .id = 51, .last_count = 9}}});
  EXPECT_EQ(TicketsAndGold(2002, 4).front(), 1003) << "players see how many they have";
  const auto tickets = [](std::uint32_t draw) {
    return ShopLotteries::TicketsFor(*ShopLotteries::Ins().GetShopLottery(2002, draw));
  };
  // The player has no ticket yet. Draw 51 names its ticket nevertheless, while draw 5 gives an
  // empty ItemCount, because gold can pay for it.
  EXPECT_EQ(tickets(51), ItemCount(1003, 1)) << "it isn't free";
  EXPECT_EQ(tickets(5), ItemCount());
  // Two tickets are exactly the ItemQuantity of draw 5, which now prefers them to gold. The
  // request must say so as well, or the server would take the other kind of payment.
  ui.Have(1003, 2);
  EXPECT_EQ(tickets(5), ItemCount(1003, 2));
  ShopLotteries::SendToServerShopLotteryRequest(2002, 5);
  EXPECT_EQ(ui.Sent<TCM_LOTTERY_REQUEST>()->lottery_type, std::uint32_t(eLotteryType_Item));
}

TEST(DrawsOfOtherPublishers, HaveATabForEachKind) {
  PlayerRig ui;
  // Three rows lead to the same shop, 2002, and differ in Subtypes. Each of them has to become a
  // tab, so tabs can't be told apart by shop alone.
  const TestTables tables({{&StdShopLottery::kClass, "id condition1 param1\n2001 1 0\n2002 1 0\n"},
                           {&StdShopRank::kClass,
                            "index id Subtypes sequence location name FunctionOpen\n"
                            "1 2002 1 1 11 ID_Shop 0\n2 2002 3 2 11 ID_Shop 0\n3 2002 4 3 11 ID_Shop 0\n"
                            "4 2001 1 4 11 ID_Shop 0\n"}},
                          Others::OfTheGame);
  EXPECT_EQ(OpenShopTabs(EShopShowType::SupplyShopUI).size(), 3u) << "the server has no supplies";
  // Once a draw of 2001 has arrived, its tab is added to the three that needed no message.
  ui.Receive(PROTO_SHOP::TSM_SHOP_LOTTERY1{.shop_id = 2001, .lottery_list = {{.shop_id = 2001, .id = 3}}});
  EXPECT_EQ(OpenShopTabs(EShopShowType::SupplyShopUI).size(), 4u);
}

TEST(CapsulesOfOtherPublishers, HaveAChoiceOnlyForSevenStars) {
  StdCapsuletoysAward award;
  award.Starlevel = 3;
  // Both rewards are the same item on purpose: they still count as two bonuses and aren't merged
  // into one.
  award.Reward1 = award.Reward2 = 1001;
  award.RewardNum1 = award.RewardNum2 = 5;
  EXPECT_TRUE(CapsuleRules::ChoicesOf(award).empty()) << "whoever stops is asked nothing";
  EXPECT_EQ(CapsuleRules::BonusesOf(award).size(), 2u);
}

TEST(HallsOfOtherPublishers, HaveOnePackageForEachKindOfMember) {
  PlayerRig ui;
  // Rows 2 and 3 are for the same kind of member, and so are 4 and 5. Of each pair the first is
  // offered, so the member gets 1, 2 and 4.
  const TestTables tables({{&StdBlueDiamond::kClass,
                            "indexid BlueDiamondtypid BlueDiamondlv id1 Num1 Package\n"
                            "1 1 3 1001 1 1\n2 2 0 1001 1 1\n3 2 0 1001 1 1\n4 0 0 1001 1 2\n5 0 0 1001 1 2\n"}},
                          Others::OfTheGame);
  ui.Receive(BlueVip::State{.is_blue_vip = true, .is_blue_year_vip = true, .blue_vip_level = 3});
  EXPECT_EQ(BlueVipDatas::Ins().CanGet(), (std::vector<std::uint32_t>{1, 2, 4}));
}

TEST(GiftsOfOtherPublishers, NeedOnlyARecordOfTheirEvent) {
  using namespace PROTO_SELECT_PACKET;
  PlayerRig ui;
  // Sequence puts gift 2 before gift 1. Gift 3 belongs to event 71, which the server doesn't
  // announce, and so is left out.
  const TestTables tables(
      {{&StdSelectGift::kClass, "ID Sequence ActivityID PurchaseLimit\n1 2 70 1\n2 1 70 1\n3 3 71 1\n"}},
      Others::OfTheGame);
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_LIST{.activities = {{.activity_id = 70, .show_end_time = 4'000'000'000}}});
  // There is a record for gift 1 alone, and it reaches the PurchaseLimit of 1. Gift 2 has none and
  // is offered all the same, since it belongs to the same event.
  ui.Receive(TSM_PACKET_LIST{.packet_list = {{.id = 1, .count = 1, .activity_id = 70}}});
  const auto gifts = GiftOfChoiceDatas::Ins().GiftOfChoiceInfo();
  ASSERT_EQ(gifts.size(), 2u);
  EXPECT_EQ(gifts[0]->ID, 2) << "the first one is bought";
  ui.Receive(PROTO_ACTIVITY::TSM_ACTIVITY_EXPIRED{.activity_id = {70}});
  EXPECT_FALSE(GiftOfChoiceDatas::Ins().IsOpen()) << "their event has ended";
}

}  // namespace other_publishers_test
