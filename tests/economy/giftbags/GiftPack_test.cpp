// The screens of gift packs and daily gifts.
#include "economy/giftbags/GiftPackUILogic.h"
#include "economy/recharge/DailyRechargeUILogic.h"
#include "protocol/PROTO_CHARGE.h"
#include "protocol/PROTO_RECHARGEEVERYDAY.h"
#include "protocol/PROTO_VIP.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_shop.h"
#include "tables/store.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_GIFT_PACK;
using namespace PROTO_CHARGE;
using namespace PROTO_RECHARGEEVERYDAY;

// The fixture puts the player into a known state by handing the rig the messages a server would
// send: the VIP level, the shop's items with prices, the packs, and the gifts of the day. Each
// test then opens a screen from an empty UI, clicks widgets by name, and compares texts and
// outgoing requests. The messages refer to each other by tag, so a pack or gift needs a shop item
// with the same activity_tag to be ordered. Later messages in a test change this starting state
// while a screen may still be open.
struct Packs : testing::Test {
  PlayerRig ui;

  Packs() {
    GlobalDatas::Datas().SetCurServerTime(Clock::UnixTime());
    GlobalDatas::Datas().SetMilitaryrank(12);
    FunctionUnlockManager::SetFunctionUnlockState(int(FunctionType::DailyGift), true);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 640);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Silver, 50000);
    ui.Receive(PROTO_VIP::TSM_VIP_INFO{.level = 2});
    TSM_CHARGE_ITEM shop{.PlayMoney = TPlayMoney{2301, 3000, std::uint32_t(Clock::UnixTime() + 11 * 86400)}};
    // The item ID gets a prefix that the tag lacks: tag "gift.21" becomes ID "item gift.21". An
    // order with that ID therefore shows that the screen looked the item up by its tag and didn't
    // send the tag itself.
    const auto sell = [&shop](const std::string& tag, std::uint32_t cents) {
      shop.Items.push_back({.ItemID = "item " + tag, .PriceType = "USD", .Price = cents, .activity_tag = tag});
    };
    TSM_GIFT_PACK_INFO packs;
    // Each row of the table gets both a price and a state, so no pack lacks a shop item. The price
    // follows the type: 99 cents for type 0, 499 for type 1 and 999 for the others.
    for (const StdDailyGift& row : GetMetaDataMap<StdDailyGift>()) {
      sell(row.Product, row.type == 0 ? 99 : row.type == 1 ? 499 : 999);
      // Row 11 is the only pack that is bought and unclaimed: emNotGet with a count of 1, where
      // the rest have emNotBuy and 0. The checks on the weekly page depend on it.
      packs.gift_pack_list.push_back(
          {.std_id = std::uint32_t(row.id), .status = row.id == 11 ? emNotGet : emNotBuy, .buy_count = row.id == 11});
    }
    sell("packs.0", 149);
    sell("packs.1", 999);
    for (const StdGift& row : GetMetaDataMap<StdGift>()) sell(row.Recharge, 99);
    ui.Receive(shop);
    ui.Receive(packs);
    ui.Receive(TSM_EXTEND_GIFT_PACK_INFO{.extend_list = {{.gift_type = emGiftPack_Day, .status = emNotBuy},
                                                         {.gift_type = emGiftPack_Week, .status = emNotGet},
                                                         {.gift_type = emGiftPack_Daily_Free, .status = emNotGet}}});
    // One gift for each of three groups, with only the first bought. The screen should therefore
    // open on gift 21 and have one page to its left.
    ui.Receive(TSM_CHARGEINFO{.recharge_list = {{.giftid = 11, .isBuy = true, .chargeid = "gift.11", .group_id = 1},
                                                {.giftid = 21, .chargeid = "gift.21", .group_id = 2},
                                                {.giftid = 31, .chargeid = "gift.31", .group_id = 3}}});
  }
  template <class Screen> void Open(const Param& param = {}) {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<Screen>(nullptr, param);
    ui.Step(0.6);
  }
};

TEST_F(Packs, AreBoughtAndClaimed) {
  ui.Pictures("packs", [&] { Open<GiftPackUILogic>(); });
  Open<GiftPackUILogic>();
  // The percentage follows the prices set in the fixture, so a change to them may change this
  // text.
  EXPECT_EQ(ui.Text("Discount"), "49% off") << "by the prices, whatever the table says";
  ui.sent.clear();
  ui.Click("FreeButton");
  EXPECT_EQ(ui.Sent<TCM_GET_GIFT_EXTEND>()->gift_type, emGiftPack_Daily_Free);
  ui.Click("LuckyButton");
  // The request for the free gift has the same type and was found just before, without a clear in
  // between. This check relies on Sent not reporting it a second time.
  EXPECT_FALSE(ui.Sent<TCM_GET_GIFT_EXTEND>()) << "nothing is bought yet";
  ui.Step(0.1);
  EXPECT_EQ(ui.Text("ToastFrame"), "Buy a pack first");
  ui.Click("OneOffBuyButton");
  EXPECT_EQ(ui.Sent<TCM_CREATE_ORDER>()->Activity, "GiftPackOneKey:0");

  const auto week = [&] {
    Open<GiftPackUILogic>();
    ui.Click("WeeklyButton");
  };
  ui.Pictures("packs of the week", week);
  // The page is opened afresh, so the test doesn't depend on what the pictures left behind.
  week();
  ui.Step(0.5);
  EXPECT_FALSE(ui.Shown("OneKey")) << "not offered once one pack is bought";
  ui.Click("GiftPackItem#1/GetButton");
  EXPECT_EQ(ui.Sent<TCM_GET_GIFT_PACK>()->std_id, 11u);
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Packs, GiftsOfTheDayBeginWithTheFirstThatIsNotBought) {
  ui.Pictures("gifts of the day", [&] { Open<DailyRechargeUILogic>(1); });
  Open<DailyRechargeUILogic>();
  EXPECT_FALSE(ui.Shown("Toggle"));
  EXPECT_EQ(ui.Text("TitleLabel"), "For the crew");
  EXPECT_TRUE(ui.Shown("SecondAvailable"));
  ui.sent.clear();
  ui.Click("BuyButton");
  EXPECT_EQ(ui.Sent<TCM_CREATE_ORDER>()->ItemID, "item gift.21");
  // This message names only gift 21, yet the page of gift 11 can still be reached below. Gifts
  // that a message leaves out keep their state.
  ui.Receive(TSM_CHARGEINFO{.recharge_list = {{.giftid = 21, .isBuy = true, .chargeid = "gift.21", .group_id = 2}}});
  EXPECT_EQ(ui.Text("TitleLabel"), "For the crew") << "stays on the same page";
  EXPECT_EQ(ui.Text("BuyButton"), "Bought");
  ui.Click("LeftPageButton");
  ui.Step(0.8);
  EXPECT_EQ(ui.Text("TitleLabel"), "For the workshop");
  EXPECT_FALSE(ui.Shown("LeftPageButton"));

  ui.Receive(PROTO_VIP::TSM_VIP_UPDATE_LV{.level = 3});
  // The group is the ID without its last digit, so 22 lands in group 2 beside 21, and 99 in group
  // 9, which the fixture doesn't use.
  const auto gift = [](std::uint32_t id, bool bought) {
    return stRechargeInfo{.giftid = id, .isBuy = bought, .chargeid = "gift." + std::to_string(id), .group_id = id / 10};
  };
  ui.Receive(TSM_CHARGEINFO{.recharge_list = {gift(11, true), gift(22, false), gift(32, false)}});
  EXPECT_EQ(ui.Text("TitleLabel"), "For the crew") << "what replaces the bought one comes tomorrow";
  // Without a page to the left, the title just read is that of the first page. Gift 11, bought at
  // level 2, has lost the page it had before.
  EXPECT_FALSE(ui.Shown("LeftPageButton"));
  // Others may sell gifts that the game's tables don't have.
  ui.Receive(TSM_CHARGEINFO{.recharge_list = {gift(11, true), gift(21, true), gift(31, true), gift(99, false)}});
  // The three gifts from the fixture are all bought now, and the only one for sale, 99, has no row
  // to show. The screen has to fall back on a bought gift.
  EXPECT_EQ(ui.Text("BuyButton"), "Bought") << "never an empty window";
  EXPECT_EQ(ui.Problems(), "");
}

// After a login, the gifts come before the VIP level.
TEST_F(Packs, GiftsBoughtAtALowerVipLevelStayAwayAfterALogin) {
  // The fixture has already delivered the gifts at level 2, so this second message raises the
  // level after them. Gift 11 must then be dropped when the level arrives, not just when gifts do.
  ui.Receive(PROTO_VIP::TSM_VIP_INFO{.level = 3});
  Open<DailyRechargeUILogic>();
  EXPECT_EQ(ui.Text("TitleLabel"), "For the crew");
  EXPECT_FALSE(ui.Shown("LeftPageButton"));
}

}  // namespace
