/*
 * Checks that a timer registered with the TimerSubsystem fires while the rig steps. The callback
 * writes the row count of the vehicle table into the dialog's label, which is empty until then.
 */
#include "tests/rig/UiRig.h"

#include "engine/ui/label.h"
#include "tables/rows_vehicle.h"

#include <gtest/gtest.h>

namespace {

TEST(UiRigs, RunTheGameAroundTheScreen) {
  UiRig ui;
  const auto dialog = ui.Make("DialogFrame");
  GameManager::GetSubsystem<TimerSubsystem>()->RegisteTime(0.5f, [&] {
    ui.Find("DialogDescTmp")->Get<engine::Label>()->SetText(std::to_string(GetMetaDataMap<StdVehicle>().size()));
  });
  EXPECT_EQ(ui.Text("DialogDescTmp"), "");
  ui.Step(1);
  EXPECT_NE(ui.Text("DialogDescTmp"), "0");
  EXPECT_TRUE(ui.Shown("OKButton"));
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
