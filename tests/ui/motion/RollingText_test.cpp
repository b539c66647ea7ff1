/*
 * Tests that a label counts from its old text to a new one when the two differ in a single number,
 * and otherwise shows the new text at once. Each case sets the first text, rolls to the second and
 * looks twice: during the roll and after it.
 */
#include "ui/motion/RollingText.h"

#include "engine/ui/layout.h"
#include "tests/rig/WidgetRig.h"

#include <gtest/gtest.h>

TEST(RollingText, CountsTheOnlyNumberThatDiffers) {
  constexpr struct {
    const char *from, *to;
    bool rolls;
  } kCases[] = {{"9000", "9500", true},       {"54.8 km/h", "57 km/h", true}, {"3 × 45 mm", "3 × 49 mm", true},
                {"Lv.3", "Lv.9", true},       {"9000", "9000", false},        {"", "9000", false},
                {"54 km/h", "120 mm", false}, {"3 × 45", "4 × 49", false},    {"+2", "-2", false}};
  WidgetRig rig;
  engine::Module<engine::Layouts>().Put("Test", "Test box fill\n  Value label\n");
  const auto label = engine::FindBelow(*rig.Make("Test"), "Value")->Get<engine::Label>();
  for (const auto& one : kCases) {
    SCOPED_TRACE(one.from);
    RollingText::Show(label, one.from);
    RollingText::Roll(label, one.to);
    rig.Step(0.1);
    EXPECT_EQ(label->Text() != one.to, one.rolls) << label->Text();
    // The unit must be right even during the roll: "54.8 km/h" keeps " km/h" after its last digit.
    EXPECT_EQ(label->Text().substr(label->Text().find_last_of("0123456789") + 1),
              std::string(one.to).substr(std::string(one.to).find_last_of("0123456789") + 1));
    rig.Step(0.3);
    EXPECT_EQ(label->Text(), one.to);
  }
}
