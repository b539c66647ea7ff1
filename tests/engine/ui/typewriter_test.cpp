/*
 * Checks how many letters the typewriter effect has written by counting what is drawn after each
 * step of 1/30 second. Both labels are in the same frame, so the counts are sums over the two
 * effects.
 */
#include "engine/ui/typewriter.h"

#include "engine/render/build_list.h"
#include "engine/ui/label.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct TypewriterTest : testing::Test {
  WidgetRig rig;
  Ref<TypewriterEffect> effect, other;
  int finished = 0;
  TypewriterTest() {
    Module<Layouts>().Put("Test", "Test box fill\n  A label 300x100 typed\n  B label 300x100 typed at=0,200\n");
    const Ref<Node> root = rig.Make("Test");
    effect = FindBelow(*root, "A")->Get<TypewriterEffect>();
    other = FindBelow(*root, "B")->Get<TypewriterEffect>();
    effect->OnPlayFinished = [this] { ++finished; };
    rig.Step();
  }
  // A letter is a quad of four vertices.
  static std::size_t DrawnLetters() { return CurrentFrame().ui.vertices.size() / 4; }
  std::vector<std::size_t> Steps(int count) {
    std::vector<std::size_t> letters;
    for (int i = 0; i < count; ++i) {
      rig.Step(1.0 / 30);
      letters.push_back(DrawnLetters());
    }
    return letters;
  }
};

TEST_F(TypewriterTest, WritesWholeLettersWithTheirColours) {
  // Tags and UTF-8 bytes don't count as letters.
  ASSERT_TRUE(effect->ProcessorParse("[ff0000]坦[-]克ö"));
  // With the default settings a letter appears on every third step, so the three letters need
  // nine.
  EXPECT_EQ(Steps(9), (std::vector<std::size_t>{0, 0, 1, 1, 1, 2, 2, 2, 3}));
  EXPECT_EQ(finished, 1);
  rig.Step(0.5);
  EXPECT_EQ(finished, 1);
}

TEST_F(TypewriterTest, TwoWriteAtATime) {
  effect->FrameWriterCount = 0;  // counts as 1
  effect->FrameRate = 1;
  other->FrameWriterCount = 2;
  effect->ProcessorParse("abcdef");
  other->ProcessorParse("[b]abc");  // never closed
  // The first label gains one letter per step, the other two on every third. Step 3 gives 3 + 2 =
  // 5, and step 6 gives 6 + 3 = 9, because the second text has only three letters.
  EXPECT_EQ(Steps(6), (std::vector<std::size_t>{1, 2, 5, 6, 7, 9}));
}

TEST_F(TypewriterTest, EndsAtOnceWhenAsked) {
  effect->ProcessorParse("a long story");
  rig.Step(0.2);
  effect->ForceFinished();
  EXPECT_EQ(Steps(1)[0], 10);  // blanks aren't drawn
  EXPECT_EQ(finished, 1);
  effect->ProcessorParse("");
  rig.Step(0.2);
  EXPECT_EQ(finished, 2);
}

}  // namespace
