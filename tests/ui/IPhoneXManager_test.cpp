/*
 * Checks that widgets docked to a side of the screen make room for the notch when the device
 * turns. Turn() passes the orientation as text, counts the callbacks and lets the layout settle
 * for a step.
 */
#include "ui/IPhoneXManager.h"

#include "core/Services.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

namespace {

struct NotchTest : testing::Test {
  WidgetRig rig{1500, 750};
  int changes = 0;
  NotchTest() {
    engine::Module<engine::Layouts>().Put("Test", R"(Test box fill
  L       box 100x100 dock=tl off=10,0
  R       box 100x100 dock=r off=10,0
  T       box 100x100 dock=t
    Inner box 10x10 dock=l
)");
    rig.Make("Test");
  }
  float X(std::string_view name) { return rig.Find(name)->LocalPosition().x; }
  void Turn(std::string_view text) {
    IPhoneXManager::OnChangeRotate(text, [this] { ++changes; });
    rig.Step();
  }
};

TEST_F(NotchTest, MovesWidgetsOnTheSideOfTheNotch) {
  Services::Ins().ScreenHasHole = [] { return true; };
  Turn("0");
  // Positions count from the middle of a screen 1500 wide: left edge -750, notch 60, offset 10,
  // half the widget 50.
  EXPECT_EQ(X("L"), -750 + 60 + 10 + 50);
  EXPECT_EQ(X("R"), 750 - 10 - 50);
  Turn("1");
  EXPECT_EQ(X("L"), -750 + 10 + 50);
  EXPECT_EQ(X("R"), 750 - 60 - 10 - 50);
  // It is docked to the left of its parent, not of the screen, so it stays at -50 + 5.
  EXPECT_EQ(X("Inner"), -45);
  for (const char* ignored : {"1", "2", ""}) Turn(ignored);
  EXPECT_EQ(changes, 2);
  EXPECT_EQ(IPhoneXManager::GetRotateOrientation(), IPhoneXManager::E_Orientation::Right);
}

TEST_F(NotchTest, LeavesWholeScreensAlone) {
  // Without a hole the turn is still reported, but nothing moves.
  Turn("0");
  EXPECT_EQ(X("L"), -750 + 10 + 50);
  EXPECT_EQ(changes, 1);
}

}  // namespace
