#include "battle/driving/FightPilot.h"
#include "tests/rig/BattleRig.h"

// Scripts that take pictures of battles rely on it: without it they show a tank beside a hedge.
TEST(FightPilot, DrivesToTheEnemy) {
  BattleRig battle({.players = 2});
  const auto distance = [&] { return Distance(battle[0].Place(1), battle[0].Place(2)); };
  EXPECT_GT(distance(), 100);
  battle[0].In([] { FightPilot::Ins().Start(true); });
  EXPECT_TRUE(battle.Until([&] { return distance() < 50; })) << distance();
}
