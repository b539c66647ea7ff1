/*
 * Checks guided missiles from the lock to the report of the hit. The lock is tested through the
 * launcher's own state, while the flight tests skip it: Launch() gives the launcher a server's
 * order with a target and returns the missile, which is then followed step by step. The last test
 * looks at the messages sent for an opponent's missile.
 */
#include "battle/weapons/skills/TargetRocketSkill.h"
#include "tests/battle/weapons/WithServer.h"

using engine::Vec3;

namespace {

struct Missiles : WithServer {
  // Fires a missile at the target, or at a point ahead if there is none.
  BattleBulletBase* Launch(const Ref<VehicleBase>& tank, const Ref<VehicleBase>& target) {
    BattleSkillBase& launcher = Gun(tank);
    const int turn = LockStepManager::Instance().GameTurn();
    // The target's id is -1 if there is none. Both turns are the current one, so the shot is due
    // at once.
    launcher.OnServerTriggerSkill({.at = {0, kGround + 1, 60},
                                   .target = target ? target->GetVehicleID() : -1,
                                   .preTurn = turn,
                                   .curTurn = turn,
                                   .TriggerTime = 1});
    const auto alive = BulletManager::AliveBullets();
    // Takes the first bullet alive, so no other may be flying when this is called.
    return alive.empty() ? nullptr : alive.front().get();
  }
};

}  // namespace

TEST_F(Missiles, LockOnTheVehicleThatTheGunPointsAt) {
  const auto tank = Vehicle(1, {0, kGround, -60}, 0, kBulwark), other = Vehicle(2, {0, kGround, 20}, 90);
  other->ArenaCamp = 1;
  Begin();
  tank->ActiveWeapon(EVehicleEquipmentType::Equipment_Missile);
  BattleSkillBase& launcher = Gun(tank);
  tank->GetVehicleCollimation();
  Run(0.3);
  EXPECT_TRUE(tank->GetTurretFireAimedTarget());
  EXPECT_TRUE(launcher.IsLockingTarget());
  // While the lock is still building up the launcher can't fire; it becomes valid once locking has
  // ended, here within 2.4 s.
  EXPECT_FALSE(launcher.IsValid());
  EXPECT_EQ(launcher.LockedColor(), SkillColors::CDGreen);
  Run(2.1);
  EXPECT_FALSE(launcher.IsLockingTarget());
  EXPECT_TRUE(launcher.IsValid());
}

TEST_F(Missiles, FollowATankThatDrivesAway) {
  const auto tank = Vehicle(1, {0, kGround, -100}, 0, kBulwark), other = Vehicle(2, {-20, kGround, 60}, 90);
  other->ArenaCamp = 1;
  Begin();
  tank->ActiveWeapon(EVehicleEquipmentType::Equipment_Missile);
  BattleBulletBase* missile = Launch(tank, other);
  ASSERT_TRUE(missile);
  EXPECT_EQ(missile->TargetVehicle(), other);
  float fastest = 0;
  Vec3 last = missile->Position;
  for (int i = 0; i < 600 && missile->IsAlive(); ++i) {
    other->ShowPose(other->GetPosition() + Vec3{0.1f, 0, 0}, 90);  // 10 m per second, across the missile's path
    Step(0.01);
    // Measured only while it flies, from the places of two successive frames: 0.9 m in 0.01 s are
    // 90 m per second.
    if (missile->IsAlive())
      fastest = std::max(fastest, Distance(missile->Position, std::exchange(last, missile->Position)) / 0.01f);
  }
  // The pointer can still be read after the end, since ended bullets go back to a pool and keep
  // their hit until they are reused.
  EXPECT_EQ(missile->GetHitEnity().HitType, HitType_Vehicle);
  EXPECT_EQ(missile->GetHitEnity().HitVehicle, other);
  // It started at -20, so the missile had to follow it for more than 10 m.
  EXPECT_GT(other->GetPosition().x, -10);
  EXPECT_GT(fastest, 80);
}

TEST_F(Missiles, OfAnOpponentThatTheServerDrivesAreReportedByItsClient) {
  const auto own = Vehicle(1, {0, kGround, 60}), opponent = Vehicle(2, {0, kGround, -60}, 0, kBulwark);
  opponent->ArenaCamp = 1;
  Begin();
  opponent->ActiveWeapon(EVehicleEquipmentType::Equipment_Missile);
  ASSERT_TRUE(Launch(opponent, own));
  Run(4, 0.02);
  const auto hits = Sent<PROTO_ARENA_LOGIC::TCM_BULLET_HIT>();
  // One hit gives one report, with the opponent as owner although this client sends it.
  ASSERT_EQ(hits.size(), 1u);
  EXPECT_EQ(hits[0]->bulletOwnerID, 2u);
  EXPECT_EQ(hits[0]->HitInfo.at(0).HitRemoteID, 1u);
}
