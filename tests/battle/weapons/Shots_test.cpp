/*
 * Follows single shells from the gun to what they hit, and checks flight time, reload, hit data,
 * hit counters and the reuse of shells. Fire() holds the trigger in steps of 5 ms, watches one
 * shell at a time and notes when it appeared, when it ended and what it struck. Targets and
 * obstacles are placed along the z axis in front of the gun, so the first one in line decides the
 * result. The last test uses the pool of bullets directly, without a vehicle.
 */
#include "battle/weapons/skills/SkillCountersData.h"
#include "scene/effects/ParticleManager.h"
#include "tables/rows_science.h"
#include "tests/battle/weapons/Shooting.h"

using engine::Vec3;

namespace {

struct Shots : Shooting {
  // Times are counted from the start of Fire(), and `from` is the muzzle at the moment the shell
  // was first seen.
  struct Shot {
    double fired = 0, ended = 0;  // s
    HitEnity hit;
    Vec3 from;
    double frame = 0;  // length of a game frame at that time
  };
  // Holds the trigger until `count` shells have ended.
  std::vector<Shot> Fire(const Ref<VehicleBase>& vehicle, std::size_t count) {
    std::vector<Shot> shots;
    double time = 0;
    BulletRef flying;
    // The reference empties when the shell ends, but its hit is known only then. So a plain
    // pointer is kept to read it from the pooled object.
    BattleBulletBase* shell = nullptr;
    // Gives up after 60 s and returns fewer shots, which is why callers check the number.
    while (shots.size() < count && time < 60) {
      Hold(vehicle, kStep);
      time += kStep;
      const auto alive = BulletManager::AliveBullets();
      // A new shell is taken up only when the last one has ended.
      if (!flying && !alive.empty()) {
        flying = alive.front();
        shell = flying.get();
        current = {.fired = time,
                   .hit = {},
                   .from = vehicle->ActivedWeapon->GetMainWeaponFirePos(),
                   .frame = LockStepManager::Instance().FrameLength() / 1000.};
      } else if (shell && !flying) {
        current.ended = time;
        current.hit = shell->GetHitEnity();
        shots.push_back(current);
        shell = nullptr;
      }
    }
    return shots;
  }
  static constexpr double kStep = 0.005;
  Shot current;
};

}  // namespace

TEST_F(Shots, TenAtAWallComeInTimeAndHitWhereTheGunPoints) {
  const auto tank = Vehicle(1, {0, kGround, -60});
  const auto wall = Block({0, 12, 60}, {40, 20, 2});
  Begin();
  const VehicleWeaponGroup& gun = *tank->ActivedWeapon;
  const auto shots = Fire(tank, 10);
  ASSERT_EQ(shots.size(), 10u);
  for (std::size_t i = 0; i < shots.size(); ++i) {
    const auto& [fired, ended, hit, from, frame] = shots[i];
    EXPECT_EQ(hit.HitType, HitType_Bunker);
    // The wall is 2 m thick around 60, so its near face is at 59.
    EXPECT_NEAR(hit.HitPos.z, 59, 0.01f);
    EXPECT_NEAR(hit.HitPos.x, 0, 4);
    // A shell starts in the next game frame and flies in steps of 5 ms. The test notices its end a frame later.
    EXPECT_NEAR(ended - fired, frame + Length(hit.HitPos - from) / gun.BulletSpeed + kStep, 0.005) << i;
    // The first shot has none before it to measure the pause from.
    if (i == 0) continue;
    // until the next update of the skill, and then the next game frame
    const double pause = fired - shots[i - 1].fired;
    EXPECT_GE(pause, gun.CachedTotolReloadCD);
    EXPECT_LE(pause, gun.CachedTotolReloadCD + 0.09);
  }
}

TEST_F(Shots, LightUpWhatIsAroundTheGunForAMoment) {
  const auto tank = Vehicle(1, {0, kGround, -60});
  Begin();
  // Stops with the first shell in the air, because the light lasts only a moment.
  for (int i = 0; i < 100 && BulletManager::AliveBullets().empty(); ++i) Hold(tank, kStep);
  const Ref<engine::Node> light = engine::Find("_BulletLight_");
  ASSERT_TRUE(light);
  EXPECT_LT(Distance(light->Position(), tank->GetPosition()), 10);
  Run(1);
  EXPECT_FALSE(engine::Find("_BulletLight_"));
}

TEST_F(Shots, ShellsReportWhatTheyHit) {
  using A = GameActor;
  const auto tank = Vehicle(1, {0, kGround, -30});
  Begin();
  struct Case {
    int layer;
    EHitType type;
    bool falls;
  };
  for (const Case& one : {Case{A::LAYER_BUNKER, HitType_Bunker, false},
                          {A::LAYER_WATER, HitType_Water, false},
                          {A::LAYER_FALL_DOWN_TREE, HitType_Tree, true},
                          {A::LAYER_DESTORY_WOOD, HitType_Tree, true},
                          {A::LAYER_DESTORY_CONCRETE, HitType_Bunker, true}}) {
    const auto thing = Block({0, 12, 20}, {20, 20, 2}, one.layer);
    const auto shots = Fire(tank, 1);
    ASSERT_EQ(shots.size(), 1u);
    EXPECT_EQ(shots[0].hit.HitType, one.type) << one.layer;
    Run(0.5);
    // What falls may be switched off or destroyed altogether, so an empty reference counts as
    // fallen too.
    EXPECT_EQ(thing && thing->Active(), !one.falls) << one.layer;
    // Otherwise the next shell would hit this block instead of the one behind the next case.
    engine::DestroyNow(thing);
    Run(4);
  }
}

TEST_F(Shots, AVehicleIsHitOnItsSideButNotByItself) {
  const auto tank = Vehicle(1, {0, kGround, -20}), other = Vehicle(2, {0, kGround, 20}, 90);
  other->ArenaCamp = 1;
  Begin();
  const auto shots = Fire(tank, 1);
  ASSERT_EQ(shots.size(), 1u);
  EXPECT_EQ(shots[0].hit.HitType, HitType_Vehicle);
  EXPECT_EQ(shots[0].hit.HitVehicle, other);
  // Turned by 90 degrees it faces along x, so its right side looks back at the gun.
  EXPECT_EQ(shots[0].hit.HitSide, EHitSide::HitSide_Right);
  EXPECT_EQ(other->LastRemoteAttackId, 1);
  EXPECT_EQ(other->GetBeHitBulletData().HitPos, shots[0].hit.HitPos);
}

TEST_F(Shots, AVehicleInAFordIsHitBelowTheWater) {
  const auto tank = Vehicle(1, {0, kGround, -20}), other = Vehicle(2, {0, kGround, 20}, 90);
  Begin();
  // The water reaches from 13 to 27 m and 4 m above the ground, so the shell enters it before it
  // gets to the vehicle. Water alone would end the shell, as the layers above show.
  const auto water = Block({0, kGround, 20}, {20, 8, 14}, GameActor::LAYER_WATER);
  EXPECT_EQ(Fire(tank, 1).at(0).hit.HitVehicle, other);
}

TEST_F(Shots, OnlyHitsOnEnemiesCountForASkill) {
  const auto tank = Vehicle(1, {0, kGround, -20}), enemy = Vehicle(2, {0, kGround, 20}, 90);
  enemy->ArenaCamp = 1;
  Begin();
  StdScience row;
  // High enough that the few hits here don't complete the counter.
  row.CountValue = 5;
  row.CountWeaponType = int(tank->ActivedWeapon->WeaponType);
  tank->SkillManager().AddCounter(row);
  ASSERT_EQ(tank->SkillManager().SkillCountersDatas.size(), 1u);
  const SkillCountersData& counter = tank->SkillManager().SkillCountersDatas.front();
  // Stands between the two, so the first shells are fired at the enemy but strike the wall.
  const auto wall = Block({0, 12, 0}, {20, 20, 2});
  Fire(tank, 2);
  EXPECT_EQ(counter.CurHitCount, 0);
  engine::DestroyNow(wall);
  Fire(tank, 1);
  EXPECT_EQ(counter.CurHitCount, 1);
}

TEST_F(Shots, HitsOnOneEnemyCountAgainWithTheNext) {
  const auto tank = Vehicle(1, {0, kGround, -20});
  // They stand at -5 and 15, one behind the other, so the nearer one takes the shells until it is
  // removed.
  for (const int enemy : {2, 3}) Vehicle(enemy, {0, kGround, float(enemy) * 20 - 45}, 90)->ArenaCamp = 1;
  Begin();
  StdScience row;
  row.CountValue = 5;
  row.CountWeaponType = int(tank->ActivedWeapon->WeaponType);
  row.IsSameVehicle = 1;
  tank->SkillManager().AddCounter(row);
  const SkillCountersData& counter = tank->SkillManager().SkillCountersDatas.front();
  Fire(tank, 2);
  EXPECT_EQ(counter.CurHitCount, 2);
  arena->RemoveVehicle(2);
  Fire(tank, 1);
  // The count starts again at 1 with another vehicle; without the rule for the same vehicle it
  // would be 3.
  EXPECT_EQ(counter.CurHitCount, 1);
}

TEST_F(Shots, APoolReusesShellsWithoutOldValues) {
  const int row = 1001;
  BulletRef first = BulletManager::Spawn(row), second = BulletManager::Spawn(row);
  ASSERT_TRUE(first && second);
  BattleBulletBase* shell = first.get();
  EXPECT_NE(shell, second.get());
  shell->Values.Speed = 80;
  first->DestroyBullet();
  EXPECT_FALSE(first);
  shell->DestroyBullet();  // a second time: it mustn't be in the pool twice
  // Two are taken because a shell that went into the pool twice would now be handed out as both.
  const BulletRef again = BulletManager::Spawn(row), next = BulletManager::Spawn(row);
  EXPECT_EQ(again.get(), shell);
  EXPECT_NE(next.get(), shell);
  EXPECT_EQ(again->Values.Speed, 0);
  // The object lives again, but a reference to its earlier life must stay empty, or old owners
  // would act on a new shell.
  EXPECT_FALSE(first);
  second->Values.IsTrap = true;
  BulletManager::DestoryAliveBullets();
  // Traps outlast the removal of the flying shells.
  EXPECT_TRUE(second);
  EXPECT_FALSE(again);
}
