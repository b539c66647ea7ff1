/*
 * Checks the measuring, line breaking, links, caret places and redrawing of labels. Each test
 * builds a small layout with one label, changes the label and then either asks it for sizes and
 * places or looks at the glyph vertices of the next frame. Most expected numbers rest on
 * full-width letters: at size 20 each takes 20 units, and a line is 25 units high.
 */
#include "engine/ui/label.h"

#include "engine/render/build_list.h"
#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct LabelTest : testing::Test {
  WidgetRig rig;
  Ref<Node> root;
  Ref<Label> Make(std::string_view layout) {
    // Puts the text under the same name each time. The root is kept so that a test can destroy one
    // label before it makes the next, as the glyphs of all labels end up in the same frame.
    Module<Layouts>().Put("Test", layout);
    root = rig.Make("Test");
    rig.Step();
    return root->GetBelow<Label>();
  }
  // The bounds of all drawn letters, and the colour of the first one.
  struct Seen {
    float width = 0, height = 0;
    std::uint32_t color = 0;
    std::size_t letters = 0;
  };
  Seen Look() {
    rig.Step();
    Bounds all;
    Seen seen;
    // Counts vertices first. A glyph has four, so the result is divided by 4 at the end.
    for (const UiVertex& vertex : CurrentFrame().ui.vertices) {
      if (vertex.paint != UiPaint::Glyph) continue;
      if (all.Empty()) seen.color = vertex.color;
      all.Add(Vec3{vertex.position.x, vertex.position.y, 0});
      ++seen.letters;
    }
    return {all.Size().x, all.Size().y, seen.color, seen.letters / 4};
  }
};

TEST_F(LabelTest, KnowsItsSizeRightAfterItGetsAText) {
  const Ref<Label> free = Make("Test box fill\n  Tip label size=20\n");
  free->SetText("一");
  EXPECT_EQ(free->PrintedSize().x, 20);
  free->SetText("一二三四五");
  EXPECT_EQ(free->PrintedSize().x, 100);
  free->SetText("");
  EXPECT_EQ(free->PrintedSize(), Vec2());

  const Ref<Label> high = Make("Test box fill\n  Tip label 100x20 size=20\n");
  // Six letters need 120 units but the width is 100, so there are two lines of 25. With Grow the
  // width follows instead: 7 * 20 = 140 in one line.
  high->overflow = Overflow::GrowDown;
  high->SetText("一二三四五六");
  EXPECT_EQ(high->size, (Vec2{100, 50}));
  rig.Step();
  EXPECT_EQ(high->size, (Vec2{100, 50}));
  EXPECT_EQ(high->WidthInOneLine(), 120);
  high->overflow = Overflow::Grow;
  high->SetText("一二三四五六");
  high->SetText("一二三四五六七");
  EXPECT_EQ(high->size, (Vec2{140, 25}));
}

TEST_F(LabelTest, AcceptsAnySizeFromAFile) {
  for (const char* size : {"0", "-3", "1e30", "nan", "inf"}) {
    const auto label =
        Make(std::string("Test box 300x100\n  Text label fill lines=2 \"=some words\" size=") + size + "\n");
    ASSERT_TRUE(label) << size;
    EXPECT_LT(Look().height, 2000) << size;
    DestroyNow(root);
  }
}

TEST_F(LabelTest, FindsTheTouchedLink) {
  const Ref<Label> label = Make("Test box fill\n  Chat label 100x75 size=20\n");
  label->align = {0, 1};
  label->SetText("一[url=A|1]二三四五六[/url]七[url=B]八[/url]");  // "一二三四五" and "六七八"
  const auto at = [&](int column, int line) {
    return label->UrlAt({-50 + 20 * float(column) + 10, 37.5f - 25 * (float(line) + 0.5f)});
  };
  EXPECT_EQ(at(0, 0) + ";" + at(1, 0) + ";" + at(4, 0), ";A|1;A|1");
  EXPECT_EQ(at(0, 1) + ";" + at(1, 1) + ";" + at(2, 1), "A|1;;B");
  EXPECT_EQ(at(3, 1) + at(0, 2) + at(-1, 0), "");
}

TEST_F(LabelTest, ACaretStandsBetweenLettersAndFindsItsPlaceAgain) {
  const Ref<Label> label = Make("Test box fill\n  Input label 200x25 size=20\n");
  label->markUp = MarkUp::Plain;
  label->SetText("坦[b]น้ำ克");
  // The label's left edge is at -100, so even a first caret right there is greater than this.
  float last = -101;
  // Places are byte offsets in UTF-8: 3 bytes for the first letter, one for each of "[b]", 9 for
  // the Thai cluster and 3 for the last letter.
  for (std::size_t place : {0, 3, 4, 5, 6, 15, 18}) {  // the Thai word is one cluster with its marks
    const Rect caret = label->CaretAt(place);
    EXPECT_GT(caret.x, last) << place;
    EXPECT_EQ(label->PlaceAt({caret.x + 1, caret.y + 3}), place);
    last = caret.x;
  }
  EXPECT_EQ(label->PlaceAt({1000, 0}), 18u);
  EXPECT_EQ(label->PlaceAt({-1000, 0}), 0u);
}

// If a Thai text marks its word boundaries, lines only break there.
TEST_F(LabelTest, ThaiWordsStayWhole) {
  const Ref<Label> label = Make("Test box fill\n  Text label 100x200 size=20\n");
  label->overflow = Overflow::GrowDown;
  const auto lines = [&](const std::string& text) {
    label->SetText(text);
    return int(label->NaturalSize().y / 25 + 0.5f);
  };
  const std::string word = "ต้องการ";  // two thirds of a line
  // Three words of two thirds fill two lines if a break may fall within a word. With zero-width
  // spaces between them, each word needs a line of its own.
  EXPECT_EQ(lines(word + word + word), 2);
  EXPECT_EQ(lines(word + "\u200b" + word + "\u200b" + word), 3);
}

// The layout and the quads of texts are cached between frames.
TEST_F(LabelTest, RedrawsAfterChanges) {
  const Ref<Label> label = Make("Test box fill\n  Text label 300x100 size=20 \"=一二三四五\"\n");
  const Seen first = Look();
  EXPECT_EQ(first.letters, 5u);
  EXPECT_NEAR(first.width, 100, 8);
  label->color = {1, 0, 0, 1};
  // Alpha is in the highest byte and red in the lowest.
  EXPECT_EQ(Look().color, 0xFF0000FFu);
  label->fontSize = 40;
  EXPECT_NEAR(Look().width, 200, 16);
  // At size 40 three letters fit into 120 units, so the widest line is 120.
  label->size.x = 120;  // two lines
  EXPECT_NEAR(Look().width, 120, 12);
  // The 7 bytes are two letters of 3 and a zero byte between them. What follows the zero isn't
  // drawn.
  label->SetText(std::string("一\0二", 7));
  EXPECT_EQ(Look().letters, 1u);
  label->effect = TextEffect::Outline;
  // The one letter that is left takes five quads with an outline.
  EXPECT_EQ(Look().letters, 5u);
  label->Node().SetLocalScale({2, 2, 1});
  EXPECT_GT(Look().width, 60);
}

}  // namespace
