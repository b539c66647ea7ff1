/*
 * Checks label settings that are stored by id and laid over what the layout gives. Load reads
 * lines of id:key=value pairs, a label with a known id takes its settings whenever it is shown,
 * and FillTo applies them directly. Reload accepts either such text or a live label, and
 * GetContent writes a whole set back as text.
 */
#include "ui/language/UILabelLayout.h"

#include "engine/ui/layout.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

struct LabelLayoutTest : testing::Test {
  UiRig rig;
  Ref<Label> Make(std::string_view words) {
    Module<Layouts>().Put("Test", "Test box fill\n  Price label 100x30 at=5,5 " + std::string(words) + "\n");
    return rig.Make("Test")->GetBelow<Label>();
  }
};

TEST_F(LabelLayoutTest, ALabelUsesItsLanguagesLayoutWheneverItIsShown) {
  auto& layouts = UILabelLayoutDataSet::LayoutDataSet();
  layouts.Load(
      "Price:width=240;height=60;fontSize=18;x=1;y=2;z=0;overflow=ResizeHeight;alignment=Right;effect=2;pivot=0;\r\n"
      "no line\r\nOther:fontSize=9");
  const Ref<Label> label = Make("id=Price size=30");
  rig.Step();
  EXPECT_EQ(label->size, (Vec2{240, 60}));
  EXPECT_EQ(label->fontSize, 18);
  EXPECT_EQ(label->Node().LocalPosition(), (Vec3{1, 2, 0}));
  EXPECT_EQ(label->overflow, Overflow::GrowDown);
  // Settings may be words or numbers: Right sets align.x to 1, effect 2 is Outline and pivot 0 is
  // the corner (0, 1).
  EXPECT_EQ(label->align.x, 1);
  EXPECT_EQ(label->effect, TextEffect::Outline);
  EXPECT_EQ(label->pivot, (Vec2{0, 1}));
  // Showing the label again applies the settings anew and overwrites this 40.
  label->fontSize = 40;
  label->Node().SetActive(false);
  label->Node().SetActive(true);
  EXPECT_EQ(label->fontSize, 18);
  // Without an id, or with one that has no settings, the label keeps the layout's size.
  EXPECT_EQ(Make("size=30")->fontSize, 30);
  EXPECT_EQ(Make("id=Unknown size=30")->fontSize, 30);
}

TEST_F(LabelLayoutTest, DamagedSettingsHaveTheirFallbacks) {
  const Ref<Label> label = Make("size=30");
  const auto fill = [&](std::string_view settings) {
    UILabelLayout layout;
    layout.Reload(settings);
    layout.FillTo(*label);
  };
  label->bCreateTextRoll = true;
  // Malformed and empty parts are skipped, and the later of two equal keys wins, so the font size
  // is 14.
  fill("x=1;y=2;a=b=c;;fontSize=12;fontSize=14;overflow=ClampContent");
  EXPECT_EQ(label->Node().LocalPosition(), (Vec3{5, 5, 0}));  // changed only if all three are given
  EXPECT_EQ(label->fontSize, 14);
  EXPECT_EQ(label->overflow, Overflow::Shrink);  // a rolling text keeps its own
  label->bCreateTextRoll = false;
  // An unknown overflow falls back to Clamp, and a line count that is not a number to 0.
  fill("overflow=what;maxLineCount=x;effect=99;pivot=-3");
  EXPECT_EQ(label->overflow, Overflow::Clamp);
  EXPECT_EQ(label->maxLines, 0);
  // The word "yes" does not count as true, while "TRUE" does in spite of its capitals.
  fill("enabled=yes");
  EXPECT_FALSE(label->Enabled());
  fill("enabled=TRUE");
  EXPECT_TRUE(label->Enabled());
}

TEST_F(LabelLayoutTest, CapturedSettingsAreRestored) {
  const Ref<Label> label = Make("size=30 justified outline overflow=clamp lines=3");
  label->spacing = {1.5f, -2};
  UILabelLayoutDataSet all;
  all.DataSet["Price"].Reload(*label);
  const std::string content = all.GetContent();
  const Ref<Label> other = Make("");
  UILabelLayoutDataSet read;
  read.Load(content);
  read.FillTo("Price", *other);
  // Checked directly because a setting that GetContent leaves out would not show in the comparison
  // of the two texts below.
  EXPECT_EQ(other->spacing, label->spacing);
  EXPECT_TRUE(other->justified);
  // Captures the second label as well: a written setting that was lost or changed on the way
  // through Load and FillTo makes the texts differ.
  UILabelLayoutDataSet again;
  again.DataSet["Price"].Reload(*other);
  EXPECT_EQ(again.GetContent(), content);
}

}  // namespace
