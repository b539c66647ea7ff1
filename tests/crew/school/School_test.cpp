// The school: lotteries for crew members.
#include "state/crew/members/MemberDataManager.h"
#include "state/economy/shop/ShopLotteries.h"
#include "state/garage/items/ObtainItemData.h"
#include "tables/rows_item.h"
#include "tables/rows_lottery.h"
#include "tables/store.h"
#include "tests/rig/LobbyRig.h"
#include "tests/rig/PlayerRig.h"
#include "tests/rig/TestTables.h"

#include <gmock/gmock.h>

// Checks the school's draws, from the button to the display of the drawn members. The first tests
// play the server: ReceiveSchool describes the offers, SomeResult the outcome of a draw, and the
// test compares requests and labels. Two of them replace the table of conditions to see when the
// school is open. The last one draws ten times on a local server and leaves the display at varying
// moments, then counts the members who have joined.
class MemberSchoolMainUILogic;

namespace school_test {

using namespace PROTO_SHOP;
constexpr std::uint32_t kShop = 2003, kTankDraw = 17, kVeteran = 6003, kRecruit = 6001;

// Only the tank draw depends on the arguments. The other three have one free draw, so their tabs
// can show a red dot while the tank draw costs silver.
void ReceiveSchool(PlayerRig& ui, std::uint32_t freeTanks, std::uint32_t nextFree = 0) {
  TSM_SHOP_LOTTERY3 shop{.shop_id = kShop};
  for (const std::uint32_t id : {17u, 18u, 19u, 20u})
    shop.lottery_list.push_back({.shop_id = kShop,
                                 .id = id,
                                 .free_count = id == kTankDraw ? freeTanks : 1,
                                 .recovry_time = id == kTankDraw ? nextFree : 0,
                                 .last_count = 99,
                                 .price = 15000,
                                 .discount = 10000,
                                 .must_get_info = {{.item_id = kVeteran, .left_count = 12}}});
  ui.Receive(std::move(shop));
}

TSM_LOTTERY_RESULT SomeResult(std::initializer_list<std::uint32_t> items) {
  TSM_LOTTERY_RESULT result{.shop_id = kShop, .lottery_id = kTankDraw};
  // Comes with each result in addition to the drawn items and is told apart by must_drop 1, so
  // SomeResult({kVeteran}) has two entries.
  result.item_list.push_back({.std_id = 16001, .count = 3, .must_drop = 1});
  constexpr std::uint32_t kDrawn = 2;  // or any other number but 1
  for (const std::uint32_t item : items) result.item_list.push_back({.std_id = item, .count = 1, .must_drop = kDrawn});
  return result;
}

TEST(School, DrawsOnceForEachTapAndShowsTheMembers) {
  PlayerRig ui;
  GlobalDatas::Datas().SetMilitaryrank(8);
  // Enough for one draw at 15000, so a missing request below can't be due to a lack of silver.
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 20000);
  const auto open = [&] {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<MemberSchoolMainUILogic>();
    ui.Step(0.6);
  };
  // The countdown is in seconds: 18752 are 5 hours, 12 minutes and 32 seconds.
  ReceiveSchool(ui, 0, std::uint32_t(GlobalDatas::Datas().CurServerTime() + 18752));
  ui.Pictures("school", open);
  ui.Pictures("school-preview", [&] {
    open();
    ui.Click("ViewTeamButton");
  });
  ui.Pictures("school-come", [&] {
    open();
    ui.Receive(SomeResult({16002, 6101, 16003, kRecruit}));
    ui.Step(3);
  });
  ui.Pictures("school-veteran", [&] {
    open();
    ui.Receive(SomeResult({kVeteran}));
    ui.Step(1.5);
  });

  open();
  EXPECT_FALSE(ui.Shown("Zizu/RedSprite"));
  EXPECT_TRUE(ui.Shown("Vavova/RedSprite"));
  EXPECT_FALSE(ui.Shown("BuyCost/RedSprite")) << "this draw costs silver";
  ui.Click("BuyCost/UpgradeButton");
  ui.Step(0.3);
  const auto asked = ui.Sent<TCM_LOTTERY_REQUEST>();
  ASSERT_TRUE(asked);
  EXPECT_EQ(asked->item_id, kTankDraw);
  ui.Click("BuyCost/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_LOTTERY_REQUEST>()) << "the first request has no answer yet";
  // The failed draw must release the button, or the player couldn't draw again without reopening
  // the screen.
  ui.Receive(TSM_SEND_ERROR{.error = 1082});
  ui.Receive(TSM_LOTTERY_UPDATE{.shop_id = kShop, .update_list = {{.id = kTankDraw, .price = 15000}}});  // not counted
  ui.Click("BuyCost/UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_LOTTERY_REQUEST>());

  // A recruit who serves already can promote the other one.
  const auto recruit = MemberData::CreateMemberData(GetMetaData<StdItem>(kRecruit), false);
  ASSERT_TRUE(recruit);
  // The member joins before the result is shown. In the first round the manager therefore holds
  // only the one just drawn, which must not count as a copy; in the second there are two.
  for (const bool known : {false, true}) {
    PROTO_MEMBER::TMember member = recruit->serverMember;
    member.MemberID = known ? "2" : "1";
    MemberDataManager::Ins().AddMember(member);
    ui.Receive(SomeResult({kRecruit}));
    ui.Step(2);
    EXPECT_EQ(ui.Shown("CopyLabel"), known);
    if (known) {
      EXPECT_THAT(ui.Text("CopyLabel"), testing::HasSubstr(recruit->MemberName()));
    }
    if (known) ui.Picture("school-copy");
    ui.Click("RewardOKButton");
    ui.Step(0.3);
  }

  ui.Receive(SomeResult({kVeteran, kRecruit}));
  // Looks every 0.05 seconds for up to 5 seconds, to catch the veteran's own display as soon as it
  // comes.
  ASSERT_TRUE([&] {
    for (int i = 0; i < 100 && !ui.Shown("GotMemberPlace"); ++i) ui.Step(0.05);
    return ui.Shown("GotMemberPlace");
  }());
  EXPECT_FALSE(ui.Shown("RewardOKButton"));
  // The veteran holds up the rest: the button that ends the display comes only after this tap.
  ui.Click("MbgSprite");
  ui.Step(2);
  EXPECT_FALSE(ui.Shown("GotMemberPlace"));
  ui.Click("RewardOKButton");
  ui.Step(0.3);
  EXPECT_FALSE(ui.Shown("RewardGrid"));

  ui.Receive(SomeResult({16002, kRecruit}));
  ui.Step(0.2);
  // Closes everything 0.2 seconds after the result came. What wasn't shown yet must be kept for
  // later, which ShowNext confirms.
  UISubsystem::ClearAllUI();
  EXPECT_TRUE(ObtainedEarlier::Ins().ShowNext()) << "something closed it before everything was shown";

  // When the countdown has ended, the draw becomes free without a message.
  open();
  // A free draw is there, but its time is 3 seconds ahead, so the price stays. Stepping 4 seconds
  // passes it, with no further message.
  ReceiveSchool(ui, 1, std::uint32_t(GlobalDatas::Datas().CurServerTime() + 3));
  EXPECT_EQ(ui.Text("timeLabel").empty(), false);
  EXPECT_TRUE(ui.Shown("BuyCost/NeedGoldLabel"));
  ui.Step(4);
  EXPECT_FALSE(ui.Shown("BuyCost/NeedGoldLabel"));
  EXPECT_TRUE(ui.Shown("BuyCost/RedSprite"));
}

TEST(School, SaysWhatOpensIt) {
  PlayerRig ui;
  // Gives shop 2003 the condition 2 with the parameter 3, which the label words as VIP 3. The free
  // draw received below must then neither show a red dot nor send a request.
  const TestTables tables({{&StdShopLottery::kClass, "id condition1 param1\n2003 2 3\n"}},
                          TestTables::Others::OfTheGame);
  ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 20000);
  ReceiveSchool(ui, 1);
  UISubsystem::PushUIPlugin<MemberSchoolMainUILogic>();
  ui.Step(0.6);
  EXPECT_FALSE(ui.Shown("Vavova/RedSprite"));
  ui.Click("BuyCost/UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_LOTTERY_REQUEST>());
  EXPECT_EQ(ui.Text("BuyCost/WhyLabel"), "You can’t buy this yet: For VIP 3");
}

// The school isn't a page of the shop: other publishers' tables needn't say what opens it.
TEST(School, IsOpenUnlessItsRowNamesACondition) {
  // The first table has no row for shop 2003, the second has one with condition 0. Both must leave
  // the school open.
  for (const char* rows : {"2001 1 1\n", "2003 0 0\n"}) {
    PlayerRig ui;
    const TestTables tables({{&StdShopLottery::kClass, std::string("id condition1 param1\n") + rows}},
                            TestTables::Others::OfTheGame);
    ReceiveSchool(ui, 1);
    UISubsystem::PushUIPlugin<MemberSchoolMainUILogic>();
    ui.Step(0.6);
    EXPECT_TRUE(ui.Shown("Vavova/RedSprite")) << rows;
    ui.Click("BuyCost/UpgradeButton");
    EXPECT_TRUE(ui.Sent<TCM_LOTTERY_REQUEST>()) << rows;
  }
}

// With the server: at whatever moment the player closes the result, the next draw works, and all drawn members have
// joined.
TEST(School, TenDrawsClosedAtAnyMoment) {
  LobbyRig rig;
  rig.World().lobby.OnNewRole([](localserver::Player& player) { player.SetLevel(5); });
  rig.Login("Ann");
  rig.World().lobby.Do("silver, and a veteran soon", [&] {
    localserver::Player player = rig.Player();
    player.Give({2002, 200000}, {.show = PROTO_ITEMPACK::emItemShowType_None});
    player.Tally("draw.17.somebody", localserver::Period::Ever) = 25;
  });
  const auto open = [&] {
    rig.Click("MilitaryschoolButton");
    ASSERT_TRUE(rig.Until([&] { return rig.Shown("BuyCost"); }));
    rig.Step(0.5);
  };
  rig.Step(3);
  rig.Click("OfficerButton");
  ASSERT_TRUE(rig.Until([&] { return rig.Shown("MilitaryschoolButton"); }));
  rig.Step(0.5);
  open();
  // Drawn members join those who don't serve, so this list must grow by one with each draw,
  // including those whose display was cut short.
  const auto before = MemberDataManager::Ins().GetLeaveMemberList(MemberVehicleTypeEnum::MemberVehicle_Razi).size();
  int veterans = 0;
  for (int draw = 0; draw < 10; ++draw) {
    rig.Click("BuyCost/UpgradeButton");
    // Only the odd draws use it: they leave after 0.15, 0.45, 0.75, 1.05 and 1.35 seconds, and so
    // at different points of the request and the display.
    const double leaves = draw * 0.15;  // seconds after the tap; after every second draw they wait for all items
    if (draw % 2) {
      rig.Step(leaves);
      UISubsystem::PopUIPlugin();
      ASSERT_TRUE(rig.Until([&] { return rig.Shown("MilitaryschoolButton"); })) << draw;
      rig.Step(0.6);
      open();
      continue;
    }
    // The condition also acts: it taps a veteran's display away while waiting, because
    // RewardOKButton wouldn't appear behind it.
    ASSERT_TRUE(rig.Until([&] {
      if (rig.Shown("GotMemberPlace")) {
        ++veterans;
        rig.Step(0.6);
        rig.Click("MbgSprite");
        rig.Step(0.2);
      }
      return rig.Shown("RewardOKButton");
    })) << draw;
    rig.Click("RewardOKButton");
    rig.Step(0.3);
  }
  EXPECT_GT(veterans, 0);
  EXPECT_EQ(MemberDataManager::Ins().GetLeaveMemberList(MemberVehicleTypeEnum::MemberVehicle_Razi).size(), before + 10);
}

}  // namespace school_test
