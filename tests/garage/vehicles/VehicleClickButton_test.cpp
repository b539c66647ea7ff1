/*
 * Checks that a tab passes the id given to ReloadData, 3, to its callback and not the 1 from
 * MakeCell, and that RefreshClickState disables it for its own id and enables it for another.
 */
#include "garage/vehicles/screens/VehicleClickButton.h"

#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

TEST(VehicleClickButton, CallsBackUnlessItIsSelected) {
  UiRig ui;
  int clicked = 0;
  const auto tab = MakeCell<VehicleClickButton>(1, ui.Make("VehicleClickButton"), [&](int id) { clicked = id; });
  tab->ReloadData(3, "Armoured cars", "");
  ui.Step();
  EXPECT_EQ(ui.Text("Label"), "Armoured cars");
  EXPECT_FALSE(ui.Shown("TypeIcon") || ui.Shown("Red"));
  ui.Click("VehicleClickButton");
  EXPECT_EQ(std::exchange(clicked, 0), 3);
  tab->RefreshClickState(3);
  EXPECT_FALSE(tab->GetItemObj()->Get<engine::Button>()->IsEnabled());
  tab->RefreshClickState(1);
  ui.Click("VehicleClickButton");
  EXPECT_EQ(clicked, 3);
  EXPECT_EQ(ui.Problems(), "");
}
