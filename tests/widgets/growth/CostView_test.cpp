/*
 * Tries the cell that shows a price and its button. Show sets the price, the caption and perhaps a
 * reason why it can't be paid; a tap then calls OnPay only if the player has everything. After
 * that the button stays locked until something frees it: a new Show, a refusal by the server or a
 * cancelled question.
 */
#include "widgets/growth/CostView.h"

#include "protocol/PROTO_VEHICLE.h"
#include "tests/rig/PlayerRig.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_ITEMPACK;

struct Costs : testing::Test, Tracked {
  PlayerRig ui;
  std::shared_ptr<CostView> cost = MakeCell<CostView>(ui.Make("Cost"));
  int paid = 0;
  void SetUp() override {
    // Tracked lets the fixture be named as the owner of the callback.
    cost->OnPay = {*this, [this] { ++paid; }};
  }
  // Closes the toasts and the screen that tell what is missing.
  void Press() {
    ui.Click("UpgradeButton");
    UISubsystem::ClearAllUI();
    ui.Step();
  }
};

TEST_F(Costs, OneTapPaysOnce) {
  // One silver less than the price of 500, so the first press fails for the money and the next one
  // for the steel, item 1001.
  ui.Pay(CurrencyType_Silver, 499);
  cost->Show(Items{{2002, 500}, {1001, 3}}, "Raise");
  ui.Step();
  EXPECT_EQ(ui.Text("Caption"), "Raise");
  EXPECT_EQ(ui.Text("NeedGoldLabel"), "500");
  Press();
  ui.Pay(CurrencyType_Silver, 500);
  Press();
  EXPECT_EQ(paid, 0) << "the player has no steel";
  EXPECT_FALSE(ui.Shown("RedSprite"));
  ui.Have(1001, 3);
  EXPECT_TRUE(ui.Shown("RedSprite")) << "the button must notice new items";
  Press();
  Press();
  EXPECT_EQ(paid, 1) << "a second tap must not pay again";
  cost->Show(Items{}, "Raise");
  ui.Step();
  EXPECT_FALSE(ui.Shown("NeedGoldLabel"));
  Press();
  EXPECT_EQ(paid, 2) << "a free upgrade";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Costs, OnASlowLineAnotherTapBuysNothing) {
  using namespace PROTO_VEHICLE;
  cost->OnPay = {*this, [this] { cost->Send(TCM_BASEPART_RANKUP{.VehicleStdID = 110024, .PartStdID = 1100241}); }};
  cost->Show(Items{}, "Raise");
  ui.Click("UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_BASEPART_RANKUP>());
  // No reply has come in these five seconds, and waiting alone doesn't free the button.
  ui.Step(5);
  ui.Click("UpgradeButton");
  EXPECT_FALSE(ui.Sent<TCM_BASEPART_RANKUP>());
  ui.Receive(TSM_VEHICLE_ERROR{.error = 1082});
  ui.Step(1);
  ui.Click("UpgradeButton");
  EXPECT_TRUE(ui.Sent<TCM_BASEPART_RANKUP>()) << "after a refusal it works again";
}

TEST_F(Costs, WorksAgainAfterAQuestionWasCancelled) {
  cost->OnPay = {*this, [this] {
                   ++paid;
                   UIHelper::PushDialog({.Desc = "A good attribute may be lost", .OKStr = "OK", .CancelStr = "Cancel"});
                 }};
  cost->Show(Items{}, "Change");
  // The second round only counts if cancelling has freed the button, since Show isn't called
  // again.
  for (int asked = 1; asked <= 2; ++asked) {
    ui.Click("UpgradeButton");
    ui.Step(0.4);
    EXPECT_EQ(paid, asked);
    ui.Click("DialogFrame/CancelButton");
    ui.Step(0.4);
  }
}

TEST_F(Costs, ASecondCurrencyIsReadable) {
  ui.Pay(CurrencyType_Gold, 80);
  ui.Pay(CurrencyType_Silver, 90000000);
  // The first currency stands on the button, the second in an item's cell.
  cost->Show(Items{{2001, 80}, {2002, 2000}}, "Refine");
  ui.Step();
  EXPECT_EQ(ui.Text("NeedGoldLabel"), "80");
  EXPECT_EQ(ui.Text("ItemCount"), "2000") << "without the long balance";
  // Pay sets the balance and doesn't add to it: 500 of 2000 is too little now.
  ui.Pay(CurrencyType_Silver, 500);
  ui.Step();
  EXPECT_TRUE(ui.Text("ItemCount").ends_with("]500[-]/2000")) << "with the balance in red";
}

TEST_F(Costs, WithoutAPriceNothingIsSold) {
  // No price isn't the same as an empty one: an empty list is free, as above, but nullopt can't be
  // paid at all. A reason blocks even what is free.
  cost->Show(std::nullopt, "Raise");
  Press();
  cost->Show(Items{}, "Raise", "from rank 5");
  ui.Step();
  EXPECT_EQ(ui.Text("WhyLabel"), "from rank 5");
  Press();
  EXPECT_EQ(paid, 0);
}

}  // namespace
