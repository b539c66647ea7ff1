/*
 * Tests the window that sells fuel: what it displays, which request its button sends, and how it
 * reacts to the server's state. The fixture gives the player money and one purchase made earlier;
 * the test then opens the window and passes further states through Receive.
 */
#include "economy/BuyEnergyUILogic.h"

#include "core/state/GlobalDatas.h"
#include "protocol/PROTO_CMD_TYPE.h"
#include "protocol/PROTO_FUEL.h"
#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

using namespace PROTO_FUEL;

namespace {

struct BuyEnergy : testing::Test {
  BuyEnergy() {
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Medals, 30);
    ui.Pay(PROTO_ITEMPACK::CurrencyType_Gold, 100);
    Receive(1);
  }
  void Receive(std::uint32_t bought) {
    const auto now = std::uint32_t(GlobalDatas::Datas().CurServerTime());
    ui.Receive(TSM_FUEL_INFO{.BuyCount = bought,
                             .RecoveryTime = now + 100,
                             .IntervalTime = 300,
                             .FuelMax = 100,
                             .BuyCountlMax = 5,
                             .FuelCostWeek = 0});
  }
  void Open() {
    UISubsystem::PushUIPlugin<BuyEnergyUILogic>();
    ui.Step(0.5);
  }
  PlayerRig ui;
};

TEST_F(BuyEnergy, ShowsWhenFuelRegeneratesAndSellsUpToTheDailyLimit) {
  Open();
  EXPECT_NE(ui.Text("JungongzhangLast").find("30 / 100"), std::string::npos) << ui.Text("JungongzhangLast");
  // 100 seconds are 00:01:40; the seconds aren't compared, since time passes while the window
  // opens.
  EXPECT_NE(ui.Text("RecoveryTime").find("00:01:"), std::string::npos) << ui.Text("RecoveryTime");
  EXPECT_EQ(ui.Text("Price"), "30") << "the second purchase costs more";
  ui.sent.clear();
  ui.Click("BuyButton");
  ASSERT_EQ(ui.sent.size(), 1u);
  EXPECT_TRUE(ui.sent[0].Is(PROTO_CMD_TYPE::CMD_TYPE_FUEL, CM_FUEL_BUY));
  // The count is still 1, so this state isn't taken for a purchase. The next one reaches
  // BuyCountlMax, 5, which also removes the button.
  Receive(1);
  EXPECT_FALSE(ui.Find("BuyCompleteEffect")) << "fuel has regenerated";
  Receive(5);
  EXPECT_TRUE(ui.Find("BuyCompleteEffect"));
  EXPECT_FALSE(ui.Shown("BuyButton"));
  EXPECT_TRUE(ui.Shown("TimeOver"));
}

}  // namespace
