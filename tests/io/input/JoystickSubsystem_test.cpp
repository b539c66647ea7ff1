/*
 * Drives the game pad's cursor over a small page with keys and an axis, and checks that it clicks
 * and scrolls the widget below it. The steps depend on each other, as the cursor stays where the
 * last one left it.
 */
#include "io/input/JoystickSubsystem.h"

#include "engine/input_script.h"
#include "engine/ui/layout.h"
#include "engine/ui/scroll/scroll_view.h"
#include "tests/rig/UiRig.h"
#include "ui/controls/UIEventListener.h"

#include <gtest/gtest.h>

namespace {

struct Connected : JoystickSubsystem {
  Connected() { connected = true; }
};

TEST(GamePadCursor, TapsAndScrollsTheWidgetBelowIt) {
  UiRig ui({Subsystem<Connected>("JoystickSubsystem")});
  engine::Module<engine::Layouts>().Put("Page", R"(Page box fill
  OKButton button 180x60
  View scroll 300x300 at=300,0
    Content box 300x900
)");
  ui.Make("Page");
  int clicks = 0;
  UIEventListener::Get(ui.Find("OKButton"))->onClick += [&clicks](Ref<engine::Node>) { ++clicks; };
  const auto tap = [&] {
    for (const char* event : {"key #351 down", "key #351 up"}) {
      engine::PlayInput(event);
      ui.Step(0.4);
    }
    return clicks;
  };
  ui.Step(0.1);
  EXPECT_TRUE(ui.Shown("_JoystickHelpBG_"));
  tap();  // closes the help
  EXPECT_FALSE(ui.Shown("_JoystickHelpBG_"));
  // Counted only now, so it doesn't matter whether the tap that closed the help also reached the
  // button.
  const int before = clicks;
  EXPECT_EQ(tap(), before + 1);

  engine::PlayInput("axis Horizontal 1");
  ui.Step(0.45);
  engine::PlayInput("axis Horizontal 0");
  // The cursor has left the button for the scroll view, so the count stays.
  EXPECT_EQ(tap(), before + 1);
  engine::PlayInput("key #355 down");
  ui.Step(0.5);
  EXPECT_GT(ui.Find("View")->Get<engine::ScrollView>()->Offset().y, 100);
}

}  // namespace
