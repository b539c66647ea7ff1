#include "tests/rig/UiRig.h"
#include "widgets/UIHelper.h"

#include <gtest/gtest.h>

namespace {

// The visible text, or nothing while the panel is folded.
std::string Toast(UiRig& ui) { return ui.Shown("Toast1") ? ui.Text("Description") : ""; }

TEST(Toasts, AppearOneAfterTheOtherAndTheLastStaysLonger) {
  UiRig ui;
  for (const char* text : {"First", "  Same ", "Same", "Other", "  "}) UIHelper::ShowToast({text});
  // Each toast stays for 0.2 s and rises for 0.75 s; the last one stays for 0.7 s.
  ui.Step(0.5);
  EXPECT_EQ(Toast(ui), "First");
  ui.Step(1);
  EXPECT_EQ(Toast(ui), "Same");
  ui.Step(1);
  EXPECT_EQ(Toast(ui), "Same");
  ui.Step(1);
  EXPECT_EQ(Toast(ui), "Other");
  ui.Step(1);
  EXPECT_EQ(Toast(ui), "Unknown");
  ui.Step(0.6);
  EXPECT_EQ(Toast(ui), "Unknown");
  ui.Step(0.8);
  EXPECT_EQ(Toast(ui), "");
  EXPECT_EQ(ui.Problems(), "");
}

TEST(Toasts, ThatWaitAreDroppedWithTheClosedScreen) {
  UiRig ui;
  UIHelper::ShowToast({"Seen"});
  UIHelper::ShowToast({"Waits"});
  ui.Step(0.3);
  UIHelper::HidToast();
  EXPECT_EQ(Toast(ui), "Seen");
  ui.Step(1);
  EXPECT_EQ(Toast(ui), "");
  UIHelper::ShowToast({"Next"});
  ui.Step(0.3);
  EXPECT_EQ(Toast(ui), "Next");
  ui.Step(3);
  UIHelper::ShowToast({"The event is over"});  // as the reason why a screen closes
  UIHelper::HidToast();
  ui.Step(0.3);
  EXPECT_EQ(Toast(ui), "The event is over");
}

}  // namespace
