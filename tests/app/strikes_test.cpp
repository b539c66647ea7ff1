// An air strike, from the player's keys over the server to all clients.
#include "base/Format.h"
#include "battle/weapons/bullets/BulletManager.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "core/util/Geometry.h"
#include "engine/ui/touch.h"
#include "tests/rig/BattleRig.h"

// Two clients watch one battle, the second over a line with a delay of 0.15. The test aims,
// cancels, aims again and throws, then compares where each client last saw the bombs and what the
// server took from the target's health.
TEST(Strike, FallsInTheSamePlaceForAllAndHitsTheTankThere) {
  constexpr int kCaller = 1;
  BattleRig battle({.players = 2, .lines = {{}, {.delay = 0.15}}});
  auto& seats = battle.Battle().Seats();
  // The tanks stand about 43 apart, 43 in x and 3 in z.
  const localserver::Place from{205, 12.5f, 150, 90}, at{248, 12.5f, 153, 0};
  battle.Battle().MoveTo(seats[0], from);
  battle.Battle().MoveTo(seats[1], at);
  battle[0].Play("look 0 -40");  // aims at the ground in front of the other tank
  battle.Run(1.5);
  // This returns every living bullet on that client, whoever fired it, so the loop below tells the
  // strike by its count of nine.
  const auto bombs = [&](BattleRig::Game& game) {
    return game.In([] {
      std::vector<engine::Vec3> places;
      for (const BulletRef& bullet : BulletManager::AliveBullets()) places.push_back(bullet->Position);
      return places;
    });
  };
  const auto aims = [&] {
    return battle[0].In([] {
      const auto skill = GameArenaManager::Manager()->GetVehicle(kCaller)->SkillManager().GetSkillByIndex(4);
      return skill && skill->IsActived();
    });
  };
  battle[0].Drive("g");
  battle.Run(0.5);
  EXPECT_TRUE(aims());
  // This key ends the aiming without a throw, so the next "g" has to start it afresh.
  battle[0].Drive("x");
  battle.Run(0.2);
  EXPECT_FALSE(aims());
  battle[0].Drive("g");
  battle.Run(0.2);
  const int whole = seats[1].hp;
  battle[0].Play("key left-button tap");
  battle.Run(0.2);
  EXPECT_FALSE(aims());
  // The last positions of the bombs on each client.
  std::vector<engine::Vec3> seen[2];
  // Only steps with exactly nine bullets overwrite the record. Once one of them is gone, the
  // places from the step before remain, and these are the lowest the whole group was seen at.
  for (const double end = Clock::Now() + 3.2; Clock::Now() < end; battle.Step())
    for (std::size_t player : {0u, 1u})
      if (const auto now = bombs(battle[player]); now.size() == 9) seen[player] = now;
  ASSERT_EQ(seen[0].size(), 9u);
  ASSERT_EQ(seen[1].size(), 9u);
  // Bombs are paired by index, so both clients must list them in the same order. Height is left
  // out.
  for (std::size_t i = 0; i < 9; ++i) EXPECT_LT(GameUtil::DistanceWithoutY(seen[0][i], seen[1][i]), 4);
  // About 3.4 s after the tap nothing may have hit yet; the damage must come within the next 2 s.
  EXPECT_EQ(seats[1].hp, whole);
  battle.Run(2);
  EXPECT_LT(seats[1].hp, whole);
  EXPECT_EQ(battle.Battle().Refusals().size(), 0u);
}

TEST(Strike, OnlyInterruptsAHeldTrigger) {
  BattleRig battle({.players = 2});
  const auto shots = [&] { return battle.Battle().Find(1)->stats[BATTLEPROP::EBattleStatAtkCount]; };
  battle[0].Play("key left-button down");
  for (const char* key : {"g", "g"}) {  // aims, then throws
    battle.Run(0.5);
    battle[0].Drive(key);
  }
  // The button is still held here. At least two more attacks must be counted in 15 s, so a single
  // late one isn't enough.
  const std::uint32_t before = shots();
  battle.Run(15);
  EXPECT_GT(shots(), before + 1);
  battle[0].Play("key left-button up");
  battle.Run(1);
  const std::uint32_t after = shots();
  battle.Run(10);
  EXPECT_EQ(shots(), after);
}

// With fingers, each weapon has its own trigger.
TEST(Strike, IsCalledByTheTriggerOfTheSelectedWeaponAndNotByThatOfMines) {
  BattleRig battle({.players = 2});
  const auto aimsAfter = [&](engine::Vec2 at) {
    for (const char* how : {"down", "up"}) battle[0].Play(Format("touch 1 {0} {1} {2}", how, at.x, at.y));
    battle.Run(0.5);
    return battle[0].In([] { return GameArenaManager::Manager()->GetLocalVehicle()->CanceledSkillTriggered; });
  };
  const auto button = [&](const char* name) {
    return battle[0].In([name] { return engine::ToScreen(*engine::Find(name)); });
  };
  // This touch has to come first: the button lookup dereferences what it finds, so the controls
  // must exist by then. The later taps share one battle, and the flag must outlast the second
  // skill button and fall with the fire button.
  EXPECT_FALSE(aimsAfter({1, 1}));  // now there are touch controls
  EXPECT_TRUE(aimsAfter(button("SkillButton4")));
  EXPECT_TRUE(aimsAfter(button("SkillButton2")));
  EXPECT_FALSE(aimsAfter(button("FireButton")));
}
