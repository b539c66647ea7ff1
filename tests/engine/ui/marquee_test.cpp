/*
 * Checks labels that roll their text through when it is too wide. Each test makes a label of 200
 * units, lets time pass in the rig and watches both the label's rolled distance and the outer
 * edges of the drawn letters. A round consists of a pause at the beginning and a run of the roll
 * length.
 */
#include "engine/ui/marquee.h"

#include "engine/render/build_list.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace engine;

namespace {

struct MarqueeTest : testing::Test {
  WidgetRig rig;
  Ref<Label> label;
  void Make(std::string words) {
    Module<Layouts>().Put("Test", "Test box fill\n  Text label 200x30 rolls " + words + "\n");
    label = rig.Make("Test")->GetBelow<Label>(Include::All);
    rig.Step(0.1);
  }
  // The left and right edge of all letters, including invisible ones.
  static std::pair<float, float> Drawn() {
    // Needs at least one vertex in the frame, since minmax has no result for an empty range.
    const auto [left, right] =
        std::ranges::minmax(CurrentFrame().ui.vertices, {}, [](auto& v) { return v.position.x; });
    return {left.position.x, right.position.x};
  }
};

TEST_F(MarqueeTest, AShortTextStaysWhereItIs) {
  // The label reaches from -100 to 100, so a word about 40 wide has its middle near -80, 0 or 80.
  // The tolerance covers the font.
  struct {
    const char* words;
    float middle;
  } const cases[] = {{"\"=Hull\"", -80}, {"center \"=Hull\"", 0}, {"right \"=Hull\"", 80}};
  for (const auto& one : cases) {
    Make(one.words);
    EXPECT_EQ(label->RollLength(), 0);
    const auto before = Drawn();
    EXPECT_NEAR((before.first + before.second) / 2, one.middle, 15) << one.words;
    rig.Step(4);
    EXPECT_EQ(Drawn(), before);
    label->Node().Root().SetActive(true);
    // Takes the whole layout away, or its letters would count in the next round.
    DestroyNow(label->Node().Parent());
  }
}

TEST_F(MarqueeTest, ALongTextRunsThroughWithoutAGap) {
  for (const char* words : {"", "center ", "right "}) {
    Make(std::string(words) + "\"=The quick brown fox jumps over the lazy dog\"");
    const float length = label->RollLength();
    ASSERT_GT(length, 300);
    // A text that rolls begins at the left edge, whatever its alignment.
    EXPECT_NEAR(Drawn().first, -100, 3) << words;
    rig.Step(1.7);
    // Make has stepped 0.1 already, so this is at 1.8 seconds and still within the pause. At 3.0
    // seconds the text has moved 20, which fits a pause of 2 seconds and 20 units a second.
    EXPECT_EQ(label->rolled, 0);
    rig.Step(1.2);
    EXPECT_NEAR(label->rolled, 20, 2);
    // Starts at 1 as one second of the run is over. The whole run takes length / 20 seconds.
    for (float time = 1; time < length / 20; time += 0.5f) {
      EXPECT_LT(Drawn().first, -75);  // the gap is no wider than the blanks between two rounds
      EXPECT_GT(Drawn().second, 75);
      rig.Step(0.5);
    }
    rig.Step(0.5);
    EXPECT_EQ(label->rolled, 0);  // the pause after a round
    rig.Step(1.2);
    EXPECT_GT(label->rolled, 0);
    DestroyNow(label->Node().Parent());
  }
}

TEST_F(MarqueeTest, ANewTextBeginsAtItsBeginning) {
  Make("\"=The quick brown fox jumps over the lazy dog\"");
  rig.Step(4);
  EXPECT_GT(label->rolled, 0);
  // A new text sets the distance back to 0 and waits again before it moves.
  label->SetText("The lazy dog sleeps while the quick brown fox jumps");
  rig.Step(1);
  EXPECT_EQ(label->rolled, 0);
  rig.Step(2);
  EXPECT_GT(label->rolled, 0);
  EXPECT_EQ(label->Text(), "The lazy dog sleeps while the quick brown fox jumps");
  label->SetText("Dog");
  rig.Step(3);
  EXPECT_EQ(label->rolled, 0);
}

}  // namespace
