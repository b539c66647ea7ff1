#include "widgets/growth/CostView.h"

#include "tests/rig/PlayerRig.h"

#include <gtest/gtest.h>

namespace {

using namespace PROTO_ITEMPACK;

struct Costs : testing::Test, Tracked {
  PlayerRig ui;
  std::shared_ptr<CostView> cost = MakeCell<CostView>(ui.Make("Cost"));
  int paid = 0;
  void SetUp() override {
    cost->OnPay = {*this, [this] { ++paid; }};
  }
  // Closes the toasts and the screen that tell what is missing.
  void Press() {
    ui.Click("UpgradeButton");
    UISubsystem::ClearAllUI();
    ui.Step();
  }
};

TEST_F(Costs, WhoCanPayPaysOnce) {
  ui.Pay(CurrencyType_Silver, 499);
  cost->Show(Items{{2002, 500}, {1001, 3}}, "Raise");
  ui.Step();
  EXPECT_EQ(ui.Text("Caption"), "Raise");
  EXPECT_EQ(ui.Text("NeedGoldLabel"), "500");
  Press();
  ui.Pay(CurrencyType_Silver, 500);
  Press();
  EXPECT_EQ(paid, 0) << "they have no steel";
  EXPECT_FALSE(ui.Shown("RedSprite"));
  ui.Have(1001, 3);
  EXPECT_TRUE(ui.Shown("RedSprite")) << "it follows the bag by itself";
  Press();
  Press();
  EXPECT_EQ(paid, 1) << "the second tap waits for the answer";
  cost->Show(Items{}, "Raise");
  ui.Step();
  EXPECT_FALSE(ui.Shown("NeedGoldLabel"));
  Press();
  EXPECT_EQ(paid, 2) << "what costs nothing";
  EXPECT_EQ(ui.Problems(), "");
}

TEST_F(Costs, WithoutAPriceNothingIsSold) {
  cost->Show(std::nullopt, "Raise");
  Press();
  cost->Show(Items{}, "Raise", "from rank 5");
  ui.Step();
  EXPECT_EQ(ui.Text("WhyLabel"), "from rank 5");
  Press();
  EXPECT_EQ(paid, 0);
}

}  // namespace
