/*
 * Drives one hit counter by hand, without firing, to check for which vehicles it is added, where
 * it stops and how long it rests.
 */
#include "battle/weapons/skills/SkillCountersData.h"
#include "tables/rows_science.h"
#include "tests/battle/weapons/Shooting.h"

using SkillCounters = Shooting;

TEST_F(SkillCounters, CountHitsUpToTheirSkillAndRestAfterIt) {
  const auto tank = Vehicle(1, {0, kGround, 0});
  Begin();
  StdScience row;
  row.id = 7;
  row.CountValue = 5;
  row.TriggerCD = 3000;
  row.CountWeaponType = 3;  // machine guns
  auto& counters = tank->SkillManager().SkillCountersDatas;
  row.CountVehicleType = 2;  // only for helicopters
  tank->SkillManager().AddCounter(row);
  EXPECT_TRUE(counters.empty());
  row.CountVehicleType = 0;
  tank->SkillManager().AddCounter(row);
  ASSERT_EQ(counters.size(), 1u);
  SkillCountersData& counter = counters.front();
  counter.SetCurHitCount(4, 1);
  EXPECT_EQ(counter.CurHitCount, 4);
  counter.SetCurHitCount(4, 1);
  // 4 and 4 would be 8, but the count stops at CountValue.
  EXPECT_EQ(counter.CurHitCount, 5);
  counter.TriggerSKill();
  counter.SetCurHitCount(2, 1);
  // Triggering empties the counter, and hits during the 3000 ms after it are lost, not saved up.
  EXPECT_EQ(counter.CurHitCount, 0);
  Run(3.1);
  counter.SetCurHitCount(2, 1);
  EXPECT_EQ(counter.CurHitCount, 2);
}
