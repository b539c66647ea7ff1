#include "tests/battle/TestBattle.h"

#include <gtest/gtest.h>

TEST(GameArenaManager, ClockCountsTheTimeInWhichTheGameStoodStill) {
  TestBattle battle;
  battle.arena->OnArenaGameStart(0, 100, -1);
  battle.PlayOffline();
  battle.Step(10);
  battle.arena->UpdateVehicleManager();
  EXPECT_EQ(battle.arena->GetGameTime(), 90);
}
