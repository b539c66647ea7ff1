/*
 * Checks the texts that describe skills against a small table written for these tests. Each test
 * picks a row by its id and a level, and compares the description, the explanation or the lines of
 * values and gains. The numbers come from a base value plus growth for each level above the first,
 * and some are converted by the rows for attributes. The widget at the end puts the same texts on
 * screen.
 */
#include "widgets/skills/SkillText.h"

#include "resources/looks/Ink.h"
#include "rules/growth/ScienceValues.h"
#include "tables/rows_science.h"
#include "tables/rows_vehicle.h"
#include "tests/rig/TestTables.h"
#include "tests/rig/UiRig.h"

#include <gtest/gtest.h>

namespace {

// A reduction of damage, a vehicle's speed in mm/s, two numbers in one description, a skill without a tier, one that
// rests after it has worked, and one for two attributes.
constexpr const char* kSkills =
    "id name skill_description unit skill_tier skill_type max_level basevalue growthvalue propid1 propid1_par1 "
    "propid1_par2 "
    "basevalue2 growthvalue2 skillpropname skillpropname2 TriggerCD propid2\n"
    "1 Liner off⊙ % 3 2 3 15 5 0 0 0 0 0 \n"
    "2 Engine faster x 1 3 5 0 0 6 100 50 0 0 \n"
    "3 Rhythm ⊙then⊙! s 5 2 2 0.123 0.5 0 0 0 8 -2 First Second\n"
    "4 Sandbags off⊙ % 0 2 1 2 0 0 0 0 0 0 Guard \n"
    "5 Dash after⊙ % 5 2 3 20 10 0 0 0 0 0 Faster  15000\n"
    "6 Tuning faster  3 3 2 0 0 6 1000 0 0 0   0 7\n"
    "7 Drip off⊙ % 2 2 1 0.04 0 6 0 0 0 0 Drip \n";

// Joins name, value and gain with spaces, so a line without a gain ends in a space, as in "Guard
// 2% ".
std::vector<std::string> Lines(int skill, int level, int toLevel) {
  std::vector<std::string> lines;
  for (const auto& line : SkillUIHelper::GetSkillProperty(*GetMetaData<StdScience>(skill), level, toLevel))
    lines.push_back(line.Name + " " + line.Value + " " + line.gain);
  return lines;
}

// The tables are declared after the rig, so they are put in place once it exists and are taken
// away before it.
struct Skills : testing::Test {
  UiRig ui;
  const TestTables tables{
      {{&StdScience::kClass, kSkills},
       {&StdPropShow::kClass,
        "Id MiniName ShowType Conversion Decimal AttrFormat\n6 Speed 1 0.0036 1 0\n7 Aim 1 0.01 0 1\n"}}};
};

TEST_F(Skills, TextAndValueAreOne) {
  const StdScience* liner = GetMetaData<StdScience>(1);
  // 15 + 5 for each of the two levels above the first makes 25. Level 0 is worth 0, not the 10
  // that the same sum would give.
  EXPECT_EQ(ScienceValues::GetTriggerValue(*liner, 3), 25);
  EXPECT_EQ(ScienceValues::GetTriggerValue(*liner, 0), 0);
  EXPECT_EQ(SkillUIHelper::GetSkillDes(liner, 3), "off25%");
  EXPECT_EQ(SkillUIHelper::GetSkillDes(liner, 1, 3),
            "off(" + UICommonUtil::Inked("15", "text") + "-" + UICommonUtil::Inked("25", "accent") + ")%");
  const engine::Color ink{1, 0, 1, 1};
  EXPECT_EQ(SkillUIHelper::GetSkillDes(GetMetaData<StdScience>(3), 1, ink), "[ff00ff]0.12s[-]then[ff00ff]8s[-]!");
  EXPECT_EQ(SkillUIHelper::GetSkillDes(nullptr, 1), "");
  // A growth is told as two values with an arrow. If both levels are the same, the plain
  // description remains.
  EXPECT_EQ(SkillUIHelper::GetSkillGrowth(liner, 1, 3, ink), "off15% → [ff00ff]25%[-]");
  EXPECT_EQ(SkillUIHelper::GetSkillGrowth(liner, 3, 3, ink), "off25%");
}

TEST_F(Skills, ExplanationsNameWhatADescriptionLeavesOut) {
  // The description has no ⊙, so the values follow in brackets. Level 1 gives 100 × 0.0036 = 0.36
  // and level 5 gives 300 × 0.0036 = 1.08; decimals beyond the first are cut off, not rounded.
  EXPECT_EQ(SkillUIHelper::GetSkillDes(GetMetaData<StdScience>(2), 1, 5),
            "faster (" + UICommonUtil::Inked("0.3", "text") + "-" + UICommonUtil::Inked("1", "accent") + ")");
  // Both attributes start from the same 1000: times 0.0036 it is 3.6, and times 0.01 it is 10,
  // shown in percent.
  EXPECT_EQ(SkillUIHelper::ExplainSkill(GetMetaData<StdScience>(6), 1), "faster\nSpeed: 3.6\nAim: 10%");
  EXPECT_EQ(SkillUIHelper::ExplainSkill(GetMetaData<StdScience>(1), 3), "off25%");
}

TEST_F(Skills, LinesTellValuesAndGains) {
  using Texts = std::vector<std::string>;
  EXPECT_EQ(Lines(1, 1, 2), Texts{"Effect 15% +5%"});
  // The gain is converted and cut off by itself: 50 × 0.0036 = 0.18 becomes +0.1, beside 200 ×
  // 0.0036 = 0.72 as 0.7.
  EXPECT_EQ(Lines(2, 3, 4), Texts{"Speed 0.7 +0.1"});  // 200 mm/s
  EXPECT_EQ(Lines(2, 5, 6), Texts{"Speed 1 "}) << "there is no sixth level";
  EXPECT_EQ(Lines(3, 1, 2), (Texts{"First 0.12s +0.5s", "Second 8s -2s"}));
  EXPECT_EQ(Lines(4, 1, 0), Texts{"Guard 2% "});
  EXPECT_EQ(Lines(6, 1, 0), (Texts{"Speed 3.6 ", "Aim 10% "})) << "each in its own unit";
  EXPECT_EQ(Lines(6, 0, 0), Texts()) << "nothing yet";
  EXPECT_EQ(Lines(7, 1, 0), Texts()) << "too little for one decimal";
  // TriggerCD is in milliseconds, so 15000 reads as 15 s. It gets a line of its own, without a
  // gain.
  EXPECT_EQ(Lines(5, 1, 2), (Texts{"Faster 20% +10%", "Cooldown 15 s "}));
}

TEST_F(Skills, AWidgetTellsAll) {
  SkillText skill(ui.Make("SkillText"));
  skill.Begin();
  skill.Show(*GetMetaData<StdScience>(1), -1);
  ui.Step();
  EXPECT_EQ(ui.Text("CurLevelValue"), "1") << "a skill that isn't learned is described at level 1";
  EXPECT_EQ(ui.Text("SkillDes"), "off15%");
  EXPECT_FALSE(ui.Shown("QualityArrow"));
  // At level 0 the widget describes the level that comes next. All of its 15% is gain, since level
  // 0 is worth nothing.
  skill.Show(*GetMetaData<StdScience>(1), 0);
  ui.Step();
  EXPECT_EQ(ui.Text("NextLevelValue"), "1");
  EXPECT_EQ(ui.Text("SkillDes"), "off15%");
  EXPECT_EQ(ui.Text("AddValue"), "+15%");
  EXPECT_EQ(ui.Problems(), "");
}

}  // namespace
