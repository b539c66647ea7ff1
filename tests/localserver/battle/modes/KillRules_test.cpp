/*
 * Kills three enemies at once and a fourth after 16 seconds; the fourth begins a new row, so no
 * statistic may exceed 1.
 */
#include "tests/localserver/battle/TestBattle.h"

using namespace BATTLEPROP;

TEST(KillRules, TheFirstKillAndSeveralInARowAreCounted) {
  TestBattle test(1, 9);
  test.Begin();
  for (const int enemy : {2, 4, 6}) test.battle->Kill(test.Seat(enemy), test.Seat(1));
  test.Live(16);
  test.battle->Kill(test.Seat(8), test.Seat(1));
  for (const EBattleStat stat : {EBattleStatKillFirst, EBattleStatKillDouble, EBattleStatKillThird})
    EXPECT_EQ(test.Seat(1).Stat(stat), 1u) << stat;
}
