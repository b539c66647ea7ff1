#include "rules/crew/StrategyTree.h"

#include "tables/rows_commander.h"
#include "tables/rows_science.h"
#include "tests/rig/TestTables.h"

// Other publishers leave out the row of the first tier, since it is always open. The second tier is that of the next
// skills, whatever its number.
TEST(StrategyTree, TheFirstTierNeedsNoRow) {
  const TestTables tables({
      {&StdScience::kClass, "id max_level\n11 1\n12 1\n13 1\n14 1\n15 1\n"},
      {&StdCommanderSkill::kClass,
       "ID Skill strategy skill_tier row_number Additionalratio1\n1 11 2 1 2 9\n"
       "2 12 2 1 1 9\n3 13 3 3 1 5\n4 14 3 4 1 5\n5 15 3 3 2 0\n"},
      {&StdCommanderSkillTree::kClass, "ID unlock_point_count max_point_count Max_Skill_count\n2 1 0 4\n"},
  });
  const auto tiers = StrategyTree::Tiers();
  ASSERT_EQ(tiers.size(), 2u) << "nothing opens the third one";
  ASSERT_EQ(tiers[0].skills.size(), 2u);
  EXPECT_EQ(tiers[0].skills[0]->id, 12);
  const LevelOf learned = [](const StdScience& skill) { return skill.id == 12 ? 1 : -1; };
  const auto states = StatesOf(tiers, learned);
  EXPECT_TRUE(states[0].open && states[1].open);
  EXPECT_EQ(StrategyTree::PointsFor(*tiers[0].skills[1], tiers[0], learned), 2);
  EXPECT_EQ(StrategyTree::PointsFor(*tiers[1].skills[0], tiers[1], learned), 5) << "max_point_count is 0";
  EXPECT_EQ(StrategyTree::PointsFor(*tiers[1].skills[1], tiers[1], learned), 0) << "some tables give it away";
}
