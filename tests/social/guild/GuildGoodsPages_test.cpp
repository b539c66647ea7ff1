// The pages on which members donate, draw prizes and buy.
#include "protocol/PROTO_SHOP.h"
#include "social/guild/screens/LegionMainUILogic.h"
#include "state/garage/items/ObtainItemData.h"
#include "tables/rows_shop.h"
#include "tests/rig/GuildRig.h"
#include "tests/rig/TestTables.h"
#include "ui/motion/TurntableAnimation.h"

#include <gtest/gtest.h>

#include <cmath>

namespace guild_goods_pages_test {

using namespace PROTO_ARMY_FRAME;
using namespace PROTO_SHOP;

// Plays a guild member on the donation, prize wheel and shop pages. The fixture joins a guild, and
// its helpers hand the client the server's messages with fixed contents. A test then opens one
// page, clicks or drags on it, and compares the labels with the requests that went out. Most tests
// send the data before they open the page; the later messages are the answers that the page has to
// follow while it is open. Nothing answers by itself, so a test decides when an answer comes, or
// that none does.
struct GuildGoodsPages : testing::Test {
  GuildGoodsPages() { Belong(); }
  void Belong() {
    ui.Meet(3);
    TSM_ARMY_INFO guild = GuildRig::CopperFoxes(3, eArmyJob_Normal);
    // One level short of the 5 that AClosedShopSaysWhatOpensIt demands, so the shop is closed in
    // that test.
    guild.Level = 4;
    ui.Join(std::move(guild));
  }
  void Open(LegionTabType tab) {
    UISubsystem::PushUIPlugin<LegionMainUILogic>({}, tab);
    ui.Step(0.8);
  }
  // Both gifts can be given five times a day. The argument says how often item 1001 was given
  // today; item 2002 is already at 5 of 5, so its button is used up in every test.
  void Offer(std::uint32_t steel = 0) {
    ui.Receive(TSM_DONATE_SET{.List = {{.ItemID = 1001,
                                        .Count = 1,
                                        .ContributionCount = 10,
                                        .MedalCount = 10,
                                        .MaxDonateCount = 5,
                                        .DonateCount = steel},
                                       {.ItemID = 2002,
                                        .Count = 1000,
                                        .ContributionCount = 10,
                                        .MedalCount = 10,
                                        .MaxDonateCount = 5,
                                        .DonateCount = 5}}});
  }
  // The IDs run from 1 to 12, so a prize stands at index ID - 1. Several items appear twice, such
  // as 2002 at indexes 0 and 5, so only the ID tells which place has won.
  static std::vector<TWelfare> Places() {
    std::vector<TWelfare> places;
    constexpr std::uint32_t kItems[] = {2002, 1001, 2010, 16001, 1002, 2002, 6112, 1003, 2010, 16003, 2001, 6101};
    for (std::uint32_t i = 0; i < 12; ++i) places.push_back({.ID = i + 1, .ItemID = kItems[i], .Count = 1 + i * 3});
    return places;
  }
  // The page shows the difference: Turn(0, 3) leaves three draws, Turn(1, 3) leaves two.
  void Turn(std::uint32_t drawn, std::uint32_t most) {
    ui.Receive(TSM_WELFARE_INFO{.List = Places(), .Count = drawn, .MaxCount = most});
  }
  void Log() {
    TSM_LOG_WELFARE_LIST won;
    TSM_LOG_DONATE_LIST given;
    // Fourteen lines for twelve places: i % 12 starts again, so the last two lines repeat the
    // items of places 0 and 1. The winners are roles 1 to 3 in turn, whom the constructor has
    // introduced.
    for (std::uint32_t i = 0; i < 14; ++i) {
      won.List.push_back({.RoleID = std::to_string(1 + i % 3), .ItemID = Places()[i % 12].ItemID, .Count = 1 + i});
      given.List.push_back(
          {.RoleID = std::to_string(1 + i % 3), .ItemID = i % 2 ? 1001u : 2002u, .Count = i % 2 ? 3u : 2000u});
    }
    ui.Receive(std::move(won));
    ui.Receive(std::move(given));
  }
  // Goods 100401 to 100412 cost 50, 100 and so on up to 600. Only the seventh has a weekly limit:
  // 10 pieces at 350 each, of which the argument says how many are gone.
  void Stock(std::uint32_t bought = 0) {
    TSM_SHOP_COMMON8 shop{.shop_id = 1004};
    for (std::uint32_t i = 1; i <= 12; ++i)
      shop.items_list.push_back({.id = 100400 + i,
                                 .buy_count = i == 7 ? bought : 0,
                                 .sum_count = i == 7 ? 10u : 0u,
                                 .price = 50 * i,
                                 .currency_type = 10,
                                 .recover_time = std::uint32_t(GlobalDatas::Datas().CurServerTime() + 200'000)});
    ui.Receive(std::move(shop));
  }
  // The badges that the guild's members have bought this week.
  void Bought(std::uint32_t count) {
    // Price and limit must repeat those of the seventh item in Stock, 50 * 7 = 350 and 10, since
    // the update carries the whole entry and not just the new count.
    ui.Receive(TSM_SHOP_ITEM_UPDATE{
        .shop_id = 1004,
        .update_list = {{.id = 100407, .buy_count = count, .sum_count = 10, .price = 350, .currency_type = 10}}});
  }
  // Finds the cell by its name, so the tests don't depend on the order in which the page lists its
  // goods. They ask again before each use, in case the cells have moved. If there is no such cell,
  // the returned text turns up as the path that can't be found.
  std::string Badge() {
    for (int i = 1; i <= 12; ++i)
      if (ui.Text(Format("CommonItem#{0}/ItemName", i)) == "Service badge") return Format("CommonItem#{0}", i);
    return "no badge";
  }
  GuildRig ui;
};

TEST_F(GuildGoodsPages, DonationsAreConfirmedByTheServersAnswer) {
  ui.Have(1001, 3);
  Offer(3);
  Open(LegionTabType::TabDonate);
  EXPECT_EQ(ui.Text("DonateItem0/TodayNum"), "Today 3/5");
  EXPECT_EQ(ui.Text("DonateItem0/DonateButton"), "Give 1");
  // A pull far to the right asks for the maximum, which is the smaller of what the player owns (3)
  // and what is left for today (5 - 3 = 2).
  ui.Drag("DonateItem0/ConsumeItemNumPB", {400, 0});
  EXPECT_EQ(ui.Text("DonateItem0/DonateButton"), "Give 2") << "limited to two today, though the player has three";
  ui.Receive(TSM_ARMY_MEMBER_COUNT_CHG{.Member = 4, .MemberMax = 30});
  EXPECT_EQ(ui.Text("DonateItem0/DonateButton"), "Give 2") << "whatever else happens in the guild";
  ui.Click("DonateItem0/DonateButton");
  EXPECT_EQ(ui.Sent<TCM_ARMY_DONATE>()->Multiple, 2u);
  ui.Step(3);
  ui.Click("DonateItem0/DonateButton");
  EXPECT_FALSE(ui.Sent<TCM_ARMY_DONATE>()) << "before a slow answer it would give as much again";
  // Count is the new total of the day and not an addition: 3 given before and 2 now make 5, the
  // limit.
  ui.Receive(TSM_DONATE_COUNT{.List = TDonateCount{.ItemID = 1001, .Count = 5}});
  ui.Step(0.3);
  EXPECT_EQ(ui.Text("DonateItem0/DonateButton"), "Done for today");
  EXPECT_EQ(ui.Text("DonateItem1/DonateButton"), "Done for today");
}

TEST_F(GuildGoodsPages, EachVisitBeginsWithOneGift) {
  ui.Have(1001, 3);
  Offer();
  Open(LegionTabType::TabDonate);
  // Nothing was given today, so here the three pieces in the player's hands are the limit and not
  // the five of the day.
  ui.Drag("DonateItem0/ConsumeItemNumPB", {400, 0});
  EXPECT_EQ(ui.Text("DonateItem0/DonateButton"), "Give 3");
  for (const char* tab : {"TabMember", "TabDonate"}) ui.Click(tab);
  EXPECT_EQ(ui.Text("DonateItem0/DonateButton"), "Give 1");
}

TEST_F(GuildGoodsPages, ThreeDrawsStopAtThreePrizesAndARefusedDrawCanBeRepeated) {
  Turn(0, 3);
  Open(LegionTabType::TabWelfare);
  EXPECT_EQ(ui.Text("DrawNumLabel"), "Draws left today: 3");
  const auto pointer = ui.Find("DrawPoint")->Get<TurntableAnimation>();
  std::vector<int> stops;
  pointer->TargetOnShootHandler += [&](const TurntablTargetParameter& target) {
    stops.push_back(target.ItemIndex);
    // Place 0 lies at 90 degrees and each further place 30 degrees lower. Index 10 gives 90 - 300
    // = -210, while the node may report the same direction as 150; the remainder brings such full
    // turns down to a difference near 0.
    const float away = std::remainder(pointer->Node().LocalEuler().z - (90 - 30.f * float(target.ItemIndex)), 360.f);
    EXPECT_NEAR(away, 0, 2) << "the pointer stops at another prize";
  };
  ui.Click("DrawButton");
  EXPECT_FALSE(ui.Sent<TCM_WELFARE_RANDOM>()->Repeat);
  ui.Step(1.5);
  EXPECT_TRUE(pointer->IsTurning());
  // The pointer is already turning while the request is on its way. A refusal has to stop it, or
  // the next draw couldn't begin.
  ui.Receive(TSM_ARMY_ERROR{.Error = 4411});
  EXPECT_FALSE(pointer->IsTurning());

  // Switches from a single draw to all that are left, which the request passes on as Repeat.
  ui.Click("Bgchange");
  ui.Click("DrawButton");
  EXPECT_TRUE(ui.Sent<TCM_WELFARE_RANDOM>()->Repeat);
  TSM_WELFARE_RESULT result{.Count = 3};
  // IDs 4, 11 and 4 are the indexes 3, 10 and 3, which the handler above must collect in this
  // order.
  for (const std::uint32_t won : {4u, 11u, 4u}) result.List.push_back({.ID = won, .NextList = Places()});
  ui.Receive(std::move(result));
  ui.Step(20);
  EXPECT_EQ(stops, (std::vector{3, 10, 3}));
  EXPECT_FALSE(pointer->IsTurning());
  EXPECT_EQ(ui.Text("DrawButton"), "None left");
  EXPECT_TRUE(ui.Shown("WelfareItem3/bg"));
  for (const char* tab : {"TabDonate", "TabWelfare"}) ui.Click(tab);
  EXPECT_FALSE(ui.Shown("WelfareItem3/bg")) << "the pointer is at the top again";
}

TEST_F(GuildGoodsPages, AWheelWithFewerPrizesHasNoEmptyPlaces) {
  TSM_WELFARE_INFO wheel{.List = Places(), .MaxCount = 1};
  wheel.List.resize(8);
  ui.Receive(std::move(wheel));
  Open(LegionTabType::TabWelfare);
  EXPECT_TRUE(ui.Shown("WelfareItem7"));
  EXPECT_FALSE(ui.Shown("WelfareItem8"));
  // An empty list means that the prizes stay as they are. If it were taken literally, the wheel
  // would lose its eight places.
  ui.Receive(TSM_WELFARE_INFO{.MaxCount = 2});
  EXPECT_TRUE(ui.Shown("WelfareItem7")) << "only the number of draws has changed";
  ui.Click("Bgchange");
  ui.Click("DrawButton");
  // Without a NextList, both IDs have to be looked up in the wheel that is already there. The last
  // one, 8, leaves index 7 lit.
  ui.Receive(TSM_WELFARE_RESULT{.List = {{.ID = 2}, {.ID = 8}}, .Count = 2});
  ui.Step(20);
  EXPECT_TRUE(ui.Shown("WelfareItem7/bg")) << "servers needn't send the same prizes again";
}

// As on other servers. Ours always has the same prizes.
TEST_F(GuildGoodsPages, EachDrawCanChangeTheWheel) {
  Turn(0, 3);
  Open(LegionTabType::TabWelfare);
  std::vector<TWelfare> next = Places();
  // Prize 40 takes the place of prize 8 at index 7. Each result below names a prize that its own
  // NextList no longer has, so it must be found in the wheel before the new one replaces it. Both
  // draws therefore end at index 7.
  next[7] = {.ID = 40, .ItemID = 1003, .Count = 1};
  ui.Click("DrawButton");
  ui.Receive(TSM_WELFARE_RESULT{.List = {{.ID = 8, .NextList = next}}, .Count = 1});
  ui.Step(20);
  ui.Click("DrawButton");
  ui.Receive(TSM_WELFARE_RESULT{.List = {{.ID = 40, .NextList = Places()}}, .Count = 2});
  ui.Step(20);
  EXPECT_TRUE(ui.Shown("WelfareItem7/bg"));
}

TEST_F(GuildGoodsPages, PrizesThatThePointerHasntReachedAreShownLater) {
  Turn(0, 3);
  Open(LegionTabType::TabWelfare);
  ui.Click("DrawButton");
  ui.Receive(TSM_WELFARE_RESULT{.List = {{.ID = 2, .NextList = Places()}}, .Count = 1});
  // The window goes while the pointer still turns. The prize must not be lost with it, but wait in
  // ObtainedEarlier.
  UISubsystem::ClearAllUI();
  EXPECT_TRUE(ObtainedEarlier::Ins().ShowNext());
}

// After a restart of the game the server repeats the result, before it sends the wheel.
TEST_F(GuildGoodsPages, APrizeIsShownWithoutTheWheel) {
  std::size_t prizes = 0;
  Tracked here;
  ObtainEvents::Ins().show +=
      {here, [&](const std::shared_ptr<ObtainItemData>& come) { prizes = come->ItemList.size(); }};
  ui.Receive(TSM_WELFARE_RESULT{.List = {{.ID = 2, .NextList = Places()}}, .Count = 1});
  EXPECT_EQ(prizes, 1u);
}

TEST_F(GuildGoodsPages, WinnersAreListedOnceTheirNamesAreKnown) {
  constexpr std::uint32_t kLentVehicle = 4002;
  Turn(0, 3);
  // Role 9 isn't one of the three players whom the fixture has introduced, so its name is unknown
  // until the summary arrives.
  ui.Receive(TSM_LOG_WELFARE_LIST{.List = {{.RoleID = "9", .ItemID = kLentVehicle, .Count = 1}}});
  Open(LegionTabType::TabWelfare);
  EXPECT_FALSE(ui.Shown("Win/DynamicLabel"));
  ui.Receive(PROTO_ROLEABSTRACT::TSM_ROLEABSTRACT_REQUEST{.RoleID = "9", .Time = 0});
  ui.Step(0.2);
  const std::string line = ui.Text("Win/DynamicLabel");
  EXPECT_TRUE(line.starts_with("Deleted player") && line.ends_with("3d")) << line;
  EXPECT_FALSE(ui.Shown("Win/GreatSprite")) << "only vehicles for good are marked";
}

TEST_F(GuildGoodsPages, GuildMoneyBuys) {
  ui.Pay(PROTO_ITEMPACK::CurrencyType_ArmyMoney, 500);
  Stock(9);
  Open(LegionTabType::TabShop);
  EXPECT_FALSE(ui.Shown("FilterTypeGrid"));
  EXPECT_EQ(ui.Text(Badge() + "/BuyCount"), "1 left this week");
  ui.Click(Badge());
  ui.Step(0.8);
  EXPECT_EQ(ui.Text("BuyTotal"), "350");
  // Forgets the requests made while the pages opened, so that what is found below comes from this
  // click.
  ui.sent.clear();
  ui.Click("FunctionButton");
  ui.Step(0.5);
  const auto request = ui.Sent<TCM_SHOP_COMMON_BUY>();
  ASSERT_TRUE(request);
  EXPECT_EQ(request->item_id, 100407u);
  EXPECT_EQ(request->count, 1u);
  Bought(10);
  EXPECT_TRUE(ui.Shown(Badge() + "/SellOut"));
}

// Other shops lose their tab; this one always has its page.
TEST_F(GuildGoodsPages, AClosedShopSaysWhatOpensIt) {
  const TestTables tables({{&StdShopCommon::kClass, "id condition1 param1\n1004 6 5\n"}},
                          TestTables::Others::OfTheGame);
  // More than enough money, so only the guild's level can be what prevents the purchase.
  ui.Pay(PROTO_ITEMPACK::CurrencyType_ArmyMoney, 5000);
  Stock();
  Open(LegionTabType::TabShop);
  EXPECT_EQ(ui.Text("CommonItem/BuyCount"), "from guild level 5");
  ui.Click("CommonItem");
  ui.Step(0.8);
  EXPECT_FALSE(ui.Shown("BuyTotal"));
}

TEST_F(GuildGoodsPages, OthersBuyWhileThePlayerDecides) {
  ui.Pay(PROTO_ITEMPACK::CurrencyType_ArmyMoney, 5000);
  Stock(7);
  Open(LegionTabType::TabShop);
  ui.Click(Badge());
  ui.Step(0.8);
  EXPECT_EQ(ui.Text("LeftCount"), "3 left this week");
  // The window for buying is open by now and has to follow the update by itself: 10 - 9 = 1, and
  // after the tenth piece none.
  Bought(9);
  EXPECT_EQ(ui.Text("LeftCount"), "1 left this week");
  EXPECT_EQ(ui.Text("BuyCaption"), "Buy");
  Bought(10);
  EXPECT_EQ(ui.Text("BuyCaption"), "Sold out");
  EXPECT_FALSE(ui.Shown("BuyTotal"));
  ui.sent.clear();
  ui.Click("FunctionButton");
  ui.Step(0.5);
  EXPECT_FALSE(ui.Sent<TCM_SHOP_COMMON_BUY>()) << "there are none left";
}

TEST_F(GuildGoodsPages, LookGood) {
  const auto page = [&](const char* name, LegionTabType tab) {
    // Each picture is set up from nothing, so it looks the same whatever page or test came before.
    ui.Pictures(name, [&] {
      UISubsystem::ClearAllUI();
      Belong();
      ui.Have(1001, 37);
      // Enough for the goods up to 400, while those from 450 on are too expensive, so the picture
      // has both kinds.
      ui.Pay(PROTO_ITEMPACK::CurrencyType_ArmyMoney, 420);
      Offer(1);
      Turn(1, 3);
      Log();
      Stock(10);
      Open(tab);
    });
  };
  page("goods-donate", LegionTabType::TabDonate);
  page("goods-wheel", LegionTabType::TabWelfare);
  page("goods-shop", LegionTabType::TabShop);
  ui.Pictures("goods-buy", [&] {
    UISubsystem::ClearAllUI();
    Belong();
    ui.Pay(PROTO_ITEMPACK::CurrencyType_ArmyMoney, 420);
    Stock();
    Open(LegionTabType::TabShop);
    ui.Click("CommonItem#3");
    ui.Step(0.8);
  });
}

}  // namespace guild_goods_pages_test
