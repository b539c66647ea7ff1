/*
 * Checks the test rig itself: a click has to arrive where a player's would, and an impossible one
 * has to fail with its reason. The fixture listens in the input phase and writes down which widget
 * is touched, and the tests compare this record or the messages of the expected failures.
 */
#include "tests/rig/WidgetRig.h"

#include "engine/input.h"
#include "engine/ui/layout.h"
#include "engine/ui/touch.h"

#include <gtest/gtest-spi.h>
#include <gtest/gtest.h>

using namespace engine;

namespace {

struct RigTest : testing::Test {
  WidgetRig rig;
  std::string touched;  // the widgets that received touches, in order
  RigTest() {
    rig.engine.At(Phase::Input, [this] {
      for (const Touch& touch : Module<Input>().Touches())
        if (const Ref<TouchArea> area = TouchAt(touch.position); area && touch.phase == TouchPhase::Began)
          touched += area->Node().name + " ";
    });
    // Rows are 60 high with gaps of 10, so three fit into the 200 units of the list and Row5 lies
    // below them. Cover comes after Under and therefore lies on top of it.
    Module<Layouts>().Put("Test", R"(Test box fill
  List          scroll 400x200 at=-300,0
    Rows        col gap=10
      Row{1..5} box x60
        Get     button 100x40
  Off           button 100x40 at=0,-200
  Hidden        box hidden
    Inner       button 100x40
  Under         button 100x40 at=300,0
  Cover         box 300x300 at=300,0 touch
  Plain         box 50x50 at=0,300
)");
    rig.Make("Test");
  }
};

TEST_F(RigTest, ClicksLikeAPlayer) {
  // Both ways to write a path lead to a button of the second row. A click on a caption arrives at
  // the button around it.
  rig.Click("Get#2");
  rig.Click("Row2/Get");
  rig.Click("Off/Caption");
  EXPECT_EQ(touched, "Get Get Off ");
  EXPECT_TRUE(rig.Shown("Row1"));
  EXPECT_FALSE(rig.Shown("Inner"));
}

TEST_F(RigTest, ExplainsWhyAClickIsImpossible) {
  static WidgetRig* one = nullptr;  // static, since EXPECT_NONFATAL_FAILURE can't use other locals
  one = &rig;
  EXPECT_NONFATAL_FAILURE(one->Click("Nowhere"), "Nowhere is not there");
  EXPECT_NONFATAL_FAILURE(one->Click("Inner"), "Inner is hidden, since Test/Hidden is");
  EXPECT_NONFATAL_FAILURE(one->Click("Row5/Get"), "Row5/Get lies outside of what can be seen");
  EXPECT_NONFATAL_FAILURE(one->Click("Under"), "Under is covered by Test/Cover");
  EXPECT_NONFATAL_FAILURE(one->Click("Plain"), "Plain catches no touches");
  one->Find("Off")->Get<TouchArea>()->SetEnabled(false);
  EXPECT_NONFATAL_FAILURE(one->Click("Off"), "Off catches no touches");
  // A click that fails sends no touch at all.
  EXPECT_EQ(touched, "");
}

}  // namespace
