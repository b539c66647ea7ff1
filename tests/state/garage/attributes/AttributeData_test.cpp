/*
 * Checks how a skill's attribute text is worked out from its tables.
 */
#include "state/garage/attributes/AttributeData.h"

#include "tables/rows_science.h"
#include "tests/rig/TestTables.h"

#include <gtest/gtest.h>

TEST(AttributeText, ASkillThatImprovesAPropertySaysByHowMuch) {
  // The skill points to property 4109. Each level adds 10: 3 gives 30%, and 1 to 5 give 10–50%.
  const TestTables tables({{&StdPropShow::kClass, "Id Conversion AttrFormat\n4109 1 1\n"},
                           {&StdScience::kClass, "id skill_type propid1 propid1_par1 propid1_par2\n8 3 4109 10 10\n"}});
  EXPECT_EQ(AttributeText::Value({.type = AttributeType::Skill, .what = 8, .value = 3}), "+30%");
  EXPECT_EQ(AttributeText::Range({.type = AttributeType::Skill, .what = 8, .lowest = 1, .highest = 5}), "10–50%");
}
