/*
 * Checks artillery from the shot to the damage: shells are fired by a server message and followed
 * step by step until they hit, and Splash tells whom they hurt and on which side. Further tests
 * let computer opponents aim and shoot, and read the messages they send. The last one checks the
 * curve of the shell without any battle. A gun needs its target distance and some time to aim
 * before it is told to fire.
 */
#include "battle/ai/FightingNodes.h"
#include "battle/vehicle/AIMainNode.h"
#include "battle/vehicle/ArtilleryVehicle.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/weapons/ShellArc.h"
#include "battle/weapons/skills/CannonSkill.h"
#include "core/util/Geometry.h"
#include "tests/battle/weapons/WithServer.h"

using engine::Vec3;

namespace {

struct Artillery : WithServer {
  static constexpr int kMallet = 110034;
};

}  // namespace

TEST_F(Artillery, AShellGoesOverAHillAndHurtsTwoTanksBehindIt) {
  const auto gun = Vehicle(1, {0, kGround, -110}, 0, kMallet);
  const auto left = Vehicle(2, {-4, kGround, 100}), right = Vehicle(3, {4, kGround, 100}),
             far = Vehicle(4, {30, kGround, 100});
  for (const auto& enemy : {left, right, far}) enemy->ArenaCamp = 1;
  // The block is 20 high around kGround + 10, so its top is at kGround + 20, the height that the
  // shell has to pass.
  const auto hill = Block({0, kGround + 10, 20}, {60, 20, 10});
  Begin();
  // From z = -110 to z = 100.
  gun->SetCurArtilleryTargetDistance(210);
  Run(2);
  BattleSkillBase& howitzer = Gun(gun);
  const int turn = LockStepManager::Instance().GameTurn();
  // The target -1 names no vehicle, so the shell goes for the point.
  howitzer.OnServerTriggerSkill(
      {.at = {0, kGround, 100}, .target = -1, .preTurn = turn, .curTurn = turn, .TriggerTime = 1});
  const auto alive = BulletManager::AliveBullets();
  ASSERT_EQ(alive.size(), 1u);
  // The copied list keeps the shell in memory, so this pointer can still be read after the hit.
  BattleBulletBase* shell = alive.front().get();
  float highest = 0;
  // At most 800 steps of 0.01, so a shell that never hits can't hang the test.
  for (int i = 0; i < 800 && shell->IsAlive(); ++i) {
    Step(0.01);
    highest = std::max(highest, shell->Position.y);
  }
  EXPECT_GT(highest, kGround + 20);
  EXPECT_LT(Distance(shell->GetHitEnity().HitPos, {0, kGround, 100}), 3);
  std::vector<int> hurt;
  for (const auto& [vehicle, info] : static_cast<CannonSkill&>(howitzer).Splash(*shell))
    hurt.push_back(vehicle->GetVehicleID());
  // The order of the vehicles in the splash doesn't matter. The fourth tank, 30 to the side, must
  // be missing.
  std::ranges::sort(hurt);
  EXPECT_EQ(hurt, (std::vector{2, 3}));
}

// Helicopters have plates, too: the one on this side takes the damage.
TEST_F(Artillery, AShellHurtsAHelicopterOnTheSideWhereTheyMeet) {
  // A shell that has already hit: it only carries the hit that Splash reads, and as it never
  // flies, Fire has nothing to do.
  struct Burst final : BattleBulletBase {
    Burst(const Ref<VehicleBase>& met, Vec3 at) {
      mHitEnity.HitType = HitType_Vehicle;
      mHitEnity.HitVehicle = met;
      mHitEnity.HitPos = at;
    }
    void Fire(const BulletLaunch&) override {}
  };
  constexpr int kHelicopter = 110038;
  const auto gun = Vehicle(1, {0, kGround, -110}, 0, kMallet), met = Vehicle(2, {0, kGround, 100}, 0, kHelicopter);
  met->ArenaCamp = 1;
  Begin();
  // The helicopter faces forward, so a point 5 behind its position must count as its back.
  const Burst behind(met, met->GetPosition() - engine::kForward * 5);
  const auto hits = static_cast<CannonSkill&>(Gun(gun)).Splash(behind);
  ASSERT_EQ(hits.size(), 1u);
  EXPECT_EQ(hits[0].second.HitParameter, std::uint32_t(Num(EHitSide::HitSide_Back)));
}

TEST_F(Artillery, AnEnemysShellStopsAtThePlayersTank) {
  const auto own = Vehicle(1, {0, kGround, 60}), gun = Vehicle(2, {0, kGround, -110}, 0, kMallet);
  gun->ArenaCamp = 1;
  Begin();
  gun->SetCurArtilleryTargetDistance(170);
  Run(2);
  const int turn = LockStepManager::Instance().GameTurn();
  Gun(gun).OnServerTriggerSkill(
      {.at = {0, kGround + 1, 60}, .target = -1, .preTurn = turn, .curTurn = turn, .TriggerTime = 1});
  const auto alive = BulletManager::AliveBullets();
  ASSERT_EQ(alive.size(), 1u);
  BattleBulletBase* shell = alive.front().get();
  // The shell comes from negative z and is aimed at the tank's middle at z = 60. A hit below 59
  // shows that it stopped at the hull on its way.
  for (int i = 0; i < 800 && shell->IsAlive(); ++i) Step(0.01);
  EXPECT_LT(shell->GetHitEnity().HitPos.z, 59);  // at its front
}

// The artillery of computer opponents is as accurate from far away as that of players: its spread is in metres.
TEST_F(Artillery, OfComputerOpponentsScattersByMetres) {
  const auto gun = Vehicle(2, {0, kGround, -110}, 0, kMallet), target = Vehicle(1, {0, kGround, 100});
  gun->ArenaCamp = 1;
  Begin();
  AIMainNode graph;
  // The graph gets its vehicle before a node is activated, since the node acts for that vehicle.
  graph.AIVehicleBase = gun.get();
  auto& attack = graph.Add<AIArmsAttack>("attack");
  for (int i = 0; i < 12; ++i) {
    Run(10);  // it reloads
    // Set again for each shot, so that it doesn't depend on what the gun aimed at while reloading.
    gun->SetAimedTarget(target);
    attack.Activated();
  }
  const auto shots = Sent<PROTO_ARENA_LOGIC::TCM_AI_SKILLCAST_ACTION>();
  ASSERT_EQ(shots.size(), 12u);
  // Each point must lie within the gun's largest spread, taken directly as metres. A spread that
  // grew with the distance of 210 would miss this limit. Height is left out.
  for (const auto& shot : shots)
    EXPECT_LE(GameUtil::DistanceWithoutY(Vec3{shot->targetpos->x, 0, shot->targetpos->z}, target->GetPosition()),
              gun->ActivedWeapon->CollimationFireScaleMax);
}

TEST_F(Artillery, OfComputerOpponentsKeepsItsTargetWhileAPlayerWatches) {
  Vehicle(1, {0, kGround, 0});
  const auto gun = Vehicle(2, {0, kGround, -110}, 0, kMallet), target = Vehicle(3, {60, kGround, 0});
  target->ArenaCamp = 1;
  Begin();
  gun->SetAimedTarget(target);
  VehicleLocalPlayer::LocalPlayer()->SwitchCameraTarget(gun);
  Run(0.5);
  ASSERT_EQ(gun->GetAimedTarget(), target);
  // Seen from the gun, the target jumps from about 29 degrees on one side to 29 on the other. The
  // gun must follow it, although the player's camera is now on this vehicle.
  target->SetLogicPosition({-60, kGround, 0});
  Run(0.5);
  const float heading = GameUtil::GetLineAngle(gun->GetPosition(), target->GetPosition());
  EXPECT_NEAR(GameUtil::DeltaAngle(gun->GetFireAngle(), heading), 0, 1);
  gun->SetCameraFollowYawAngle(-100);
  EXPECT_GT(gun->GetCameraFollowYawAngle(), -90) << "the view doesn't turn over";
}

TEST(ShellArc, BeginsAsTheGunPointsAndEndsAtItsTarget) {
  const Vec3 from{0, 5, 0}, to{0, 5, 100}, way = Normalize(Vec3{0, 1, 1});
  EXPECT_EQ(GetBezierPosition(from, to, way, 0), from);
  // Past the end, at 1.5, the curve stays at the target instead of running on.
  EXPECT_EQ(GetBezierPosition(from, to, way, 1.5f), to);
  // With a middle point 50 ahead and 50 above the start, a quadratic curve has the height 0.25 * 5
  // + 0.5 * 55 + 0.25 * 5 = 30 halfway.
  EXPECT_NEAR(GetBezierPosition(from, to, way, 0.5f).y, 30, 0.01f);
  // the gun points elsewhere, but the arc mustn't be far too high
  EXPECT_LT(GetBezierPosition(from, to, {0, 0, -1}, 0.5f).y, 300);
}
