/*
 * Tests a digit that rolls to a new value like a counter. The component works on a label from a
 * layout and keeps two child labels, one moving out of the window as the other moves in. The tests
 * read the one that stands in the middle at a given moment. 42 is the height of the label and is
 * passed to each roll.
 */
#include "ui/motion/NumberElapseAni.h"

#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct DigitTest : testing::Test {
  WidgetRig rig;
  Ref<Node> digit;
  Ref<NumberElapseAni> roll;
  int finished = 0;
  DigitTest() {
    Module<Layouts>().Put("Test", "Test box fill\n  Day label 40x42 center size=40\n");
    digit = FindBelow(*rig.Make("Test"), "Day");
    roll = digit->Add<NumberElapseAni>();
  }
  // The text that is visible in the digit's window.
  std::string Seen() const {
    for (const Node* label : digit->Children())
      if (std::abs(label->LocalPosition().y) < 1) return label->Get<Label>()->Text();
    return {};
  }
};

TEST_F(DigitTest, RollsToANewValue) {
  roll->PlayNumberElapseAni(3, 42, 0.2f, [this] { ++finished; });
  // The first roll starts from the number before the new one.
  EXPECT_EQ(Seen(), "2");
  rig.Step(0.1);
  EXPECT_EQ(Seen(), "");
  rig.Step(0.2);
  EXPECT_EQ(Seen(), "3");
  // The digit already shows 3, so this neither rolls nor calls back; finished stays 1 to the end.
  roll->PlayNumberElapseAni(3, 42, 0.2f, [this] { ++finished; });
  rig.Step(0.3);
  roll->PlayNumberElapseAni(0, 42, 0.2f);
  // From now on a roll starts with the digit shown, here 3, and not with the one before the new
  // value.
  EXPECT_EQ(Seen(), "3");
  rig.Step(0.3);
  EXPECT_EQ(Seen(), "0");
  EXPECT_EQ(finished, 1);
  EXPECT_EQ(digit->Children().size(), 2);
}

TEST_F(DigitTest, SpinsBeforeItSettles) {
  roll->PlayNumberEnterAni(7, 42);
  const Ref<Label> next = FindBelow(*digit, "label2")->Get<Label>();
  std::string shown;
  int rolls = 0;
  for (int frame = 0; frame < 45; ++frame) {
    rig.Step();
    // exchange returns the text of the previous frame and stores the current one, so a change is
    // counted once. The first text counts too, as shown starts empty.
    if (std::exchange(shown, next->Text()) != next->Text()) ++rolls;
  }
  EXPECT_GE(rolls, 4);
  EXPECT_EQ(Seen(), "7");
}

TEST_F(DigitTest, SettlesOnTheLatestValue) {
  roll->PlayNumberEnterAni(7, 42);
  rig.Step(0.2);
  // Comes while the spin to 7 is still running and has to win over it.
  roll->PlayNumberElapseAni(6, 42);
  rig.Step(1.3);
  EXPECT_EQ(Seen(), "6");
}

}  // namespace
