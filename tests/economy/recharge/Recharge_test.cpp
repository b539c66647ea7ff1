// The recharge and VIP screens.
#include "economy/recharge/RechargeUILogic.h"
#include "economy/vip/VipUILogic.h"
#include "platform/SDKChannelManager.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "rules/economy/VipRewards.h"
#include "state/economy/vip/VipDatas.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

// Plays a customer on the recharge and VIP screens: server messages go in through the rig, buttons
// are clicked by name, and the tests read the shown texts and the requests that were sent. The
// fixture prepares a player of VIP 2 with gold, silver, play money, five packs and the VIP tables,
// so a test mostly just opens a screen. The state must have arrived before the screen opens,
// except where a test checks how an open screen reacts. The log of sent messages is cleared before
// steps whose requests matter.
class GrowFundLogic;

namespace {

using namespace PROTO_CHARGE;
using namespace PROTO_CMD_TYPE;
using namespace PROTO_ITEMPACK;
using namespace PROTO_VIP;

struct Paying : testing::Test {
  PlayerRig ui;

  Paying() {
    SDKChannelManager::InitSDK();
    // The end of the play money in Sell is counted from the same clock, so it lies ahead for code
    // that asks GlobalDatas too.
    GlobalDatas::Datas().SetCurServerTime(Clock::UnixTime());
    GlobalDatas::Datas().SetMilitaryrank(8);
    ui.Pay(CurrencyType_Gold, 240);
    ui.Pay(CurrencyType_Silver, 50000);
    Sell(2301);
    TSM_VIP_INFO info{.level = 2, .exp = 600};
    // RowOf gives null behind the last level, which ends the loop. Counting starts at 0, so an
    // entry's index in the list equals its level.
    for (std::uint32_t level = 0; const StdVip* row = VipRewards::RowOf(level); ++level) {
      // Levels 0 and 1 get status 3, later ones 0. The player's own level 2 thus still has
      // something to claim, which EachVipLevelHasItsPackages needs.
      info.list.push_back({.level = level, .status = level < 2 ? 3u : 0u});
      const auto fill = [](std::vector<PROTO_VIP::TItem>& list, const Items& items) {
        for (const ItemCount& one : items) list.push_back({std::uint32_t(one.id), std::uint32_t(one.count)});
      };
      fill(info.list.back().FreeList, VipRewards::Free(*row));
      fill(info.list.back().BuyList, VipRewards::Package(*row));
    }
    ui.Receive(info);
    ui.Receive(TSM_VIP_ITEM{.List = VipRewards::Shop(*VipRewards::RowOf(2))});
  }
  // The amount is in cents: 2301 is shown as $23.01. Calling it again while the screen is open
  // updates the shown amount.
  void Sell(std::uint32_t left) {
    // The end is 11 days and 1000 seconds ahead. The extra seconds keep the number of full days at
    // 11 while a test lets time pass.
    TSM_CHARGE_ITEM shop{.PlayMoney = TPlayMoney{left, 3000, std::uint32_t(Clock::UnixTime() + 11 * 86400 + 1000)}};
    // Only packs above 100 gold count as a first purchase, so the first card, with 30 gold, has no
    // such mark. The bonus equals the pack: 680 becomes 1360.
    for (const auto& [gold, cents] : {std::pair(30u, 99u), {150u, 499u}, {320u, 999u}, {680u, 1999u}, {1800u, 4999u}})
      shop.Items.push_back({.ItemID = Format("gold{0}", gold),
                            .PriceType = "USD",
                            .Price = cents,
                            .Diamond = gold,
                            .FirstDiamond = gold,
                            .First = gold > 100,
                            .ShowType = 2});
    ui.Receive(std::move(shop));
  }
  // Clears the other screens first, so a test can call it again after Pictures and begin with a
  // fresh screen.
  template <class Screen> void Open() {
    UISubsystem::ClearAllUI();
    UISubsystem::PushUIPlugin<Screen>();
    ui.Step(0.6);
  }
};

TEST_F(Paying, GoldIsBoughtWhileThereIsMoney) {
  ui.Pictures("recharge", [&] { Open<RechargeUILogic>(); });
  Open<RechargeUILogic>();
  EXPECT_EQ(ui.Text("Money"), "$23.01");
  EXPECT_EQ(ui.Text("NeedTip"), "Spend $13 more to become VIP 3");
  EXPECT_FALSE(ui.Shown("RechargeBlackGoldTab"));
  EXPECT_FALSE(ui.Shown("RechargeItem#1/FirstRecharge"));
  // Forgets what opening the screen has sent, so that the next check sees only the click.
  ui.sent.clear();
  ui.Click("RechargeItem#5/rechargeBut");  // costs more than the remaining play money
  // 4999 cents against 2301: no order goes out. The next pack costs 1999 and still fits.
  EXPECT_FALSE(ui.Sent<TCM_CREATE_ORDER>());
  ui.Click("RechargeItem#4/rechargeBut");
  EXPECT_EQ(ui.Sent<TCM_CREATE_ORDER>()->ItemID, "gold680");
  // 2301 - 1999 = 302 cents remain after the purchase.
  Sell(302);
  EXPECT_EQ(ui.Text("Money"), "$3.02");
  ui.Receive(TSM_CHARGE_ORDER{.OrderID = "7"});
  ui.Step(1);
  EXPECT_TRUE(ui.Text("DialogDescTmp").starts_with("Pay $19.99 for “Gold × 1360”?")) << "as the card says";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Paying, PacksShowThePictureThatTheServerNames) {
  TSM_CHARGE_ITEM shop;
  for (const auto& [icon, price] : {std::pair("charge_2", 1u), {"ringmere", 2u}, {"of a later game", 3u}})
    shop.Items.push_back({.ItemID = icon, .Icon = icon, .Price = price, .Diamond = price, .ShowType = 2});
  ui.Receive(std::move(shop));
  Open<RechargeUILogic>();
  const auto icon = [&](const std::string& item) {
    return ui.Find("RechargeItem" + item + "/BigIcon")->Get<engine::Picture>();
  };
  // A picture without a texture keeps a name in standIn: the server's own name if it is a known
  // one, as for charge_2, or else a general gold picture, as for the third pack.
  EXPECT_FALSE(icon("#1")->texture);
  EXPECT_EQ(icon("#1")->standIn, "charge_2");
  EXPECT_TRUE(icon("#2")->texture);
  EXPECT_FALSE(icon("#3")->texture);
  EXPECT_EQ(icon("#3")->standIn, "UI_Public_jintiao2");
}

TEST_F(Paying, EachVipLevelHasItsPackages) {
  ui.Pictures("vip", [&] { Open<VipUILogic>(); });
  Open<VipUILogic>();
  ui.sent.clear();
  ui.Click("GetButton");
  EXPECT_EQ(ui.Sent<TCM_GET_PACKAGE>()->level, 2u);
  // The same button has two jobs in turn. This answer marks the package of level 2 as taken, and
  // only then does a click ask for the daily gift.
  ui.Receive(TSM_VIP_UPDATE_PACKAGE{.level = 2, .status = ePackage_Free});
  ui.Step(0.5);
  ui.Click("GetButton");  // claims the daily gift, which follows the package
  ASSERT_FALSE(ui.sent.empty());
  EXPECT_TRUE(ui.sent.back().Is(CMD_TYPE_VIP, CM_GET_DAY_AWARD));
  ui.Receive(TSM_VIP_DAY_AWARD_STATUS{.Getted = true});
  EXPECT_EQ(ui.Text("GetButton"), "Claimed");
  EXPECT_FALSE(ui.Shown("LeftRed"));
  // The updates must not have dropped the entry of level 2.
  EXPECT_TRUE(VipDatas::Ins().GetTVipInfo(2));

  ui.Click("Tile#2");
  ui.Step(0.5);
  ui.Click("DayBuy");
  ui.Step(0.5);
  ui.Click("OKButton");
  EXPECT_EQ(ui.Sent<TCM_BUY_ITEM>()->ID, 2u);
  ui.Step(0.5);
  // Turns from the page of VIP 2 to that of VIP 3, which the player hasn't reached.
  ui.Click("RightPageButton");
  ui.Step(0.8);
  // Emptied here so that an empty log afterwards proves that neither button sent a request.
  ui.sent.clear();
  ui.Click("BuyButton");  // needs VIP 3
  ui.Click("GetButton");
  EXPECT_TRUE(ui.sent.empty());
  ui.Step(0.5);
  // Kept to compare after the detour through the recharge screen and another one above it.
  const std::string level = ui.Text("TotalLabel");
  ui.Click("RechargeButton");
  ui.Step(0.6);
  UISubsystem::PushUIPlugin<GrowFundLogic>();  // as good as a card's screen
  ui.Step(0.6);
  UISubsystem::PopUIPlugin();
  ui.Step(0.6);
  ui.Click("VipButton");
  ui.Step(0.6);
  EXPECT_TRUE(UISubsystem::IsTop<VipUILogic>()) << "returns to the VIP screen instead of opening a second one";
  EXPECT_EQ(ui.Text("TotalLabel"), level) << "at the level that the player was reading about";
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
