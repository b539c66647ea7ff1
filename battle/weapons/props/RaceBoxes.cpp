/*
 * Runs the mines and boxes of a race course on this client. A box to drive through tests only the
 * local player's vehicle against its trigger and reports a touch with the racer's ranking; a mine
 * decides separately who sets it off and who is hurt. A box to shoot at is split in two: the trap
 * spawns a bullet as its body, places it, marks its colliders with the trap's number and switches
 * its visibility. Until CreateTarp has got a body, the trap's update, destroy and vanish calls do
 * nothing.
 */
#include "battle/weapons/props/RaceBoxes.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "battle/weapons/skills/BattleSkillBase.h"
#include "core/util/SceneUtil.h"
#include "engine/physics/query.h"
#include "net/session/NetSubsystem.h"
#include "tables/rows_battle.h"

#include <algorithm>

using engine::Vec3;

// ---- RaceMineBullet: a mine on the course

void RaceMineBullet::UpdateVisible() {
  constexpr engine::Color kOthers{1, 0, 0, 1};
  if (const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle())
    mThing.ShowFrom(player->Data()[ActPropDef::MineViewDistance] + Values.ViewDistance,
                    BulletOwer()->IsLocalVehicle() ? SkillColors::CDGreen : kOthers);
}
// Narrower than Hurts: a team-mate of the owner can't set the mine off, but still counts as hurt
// when another racer does.
bool RaceMineBullet::Triggers(const VehicleBase& vehicle) const {
  return Hurts(vehicle) && !vehicle.IsTeam(*BulletOwer());
}
bool RaceMineBullet::Hurts(const VehicleBase& vehicle) const {
  return &vehicle != BulletOwer().get() && !vehicle.IsHelicopter();
}

// ---- RaceHitBoxBullet: a box to drive through

void RaceHitBoxBullet::Fire(const BulletLaunch& launch) {
  Launched(launch);
  mMineUpdateTime = 0;
  mThing.Lay(launch.Start, 0);
  // Read back from mThing, so that the trigger test, the node and the assumed ground hit share the
  // laid place and not launch.Start.
  Position = mThing.Place();
  GetGameObject()->SetPosition(Position);
  AssumeGroundHit(Position);
}

void RaceHitBoxBullet::UpdateBullet(float DeltaTime) {
  if (!IsAlive()) return;
  UpdateVisible();
  UpdateCheckBoom(DeltaTime);
}

void RaceHitBoxBullet::UpdateVisible() {
  if (const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle())
    mThing.ShowFrom(player->Data()[ActPropDef::MineViewDistance] + Values.ViewDistance, {});
}

bool RaceHitBoxBullet::Touches(const VehicleBase& vehicle) const {
  constexpr float kNear = 5;  // trigger radii; the vehicle's colliders are tested only within this distance
  // The cheap tests come first and spare the physics query: with a trigger radius of 2 it runs
  // only for a vehicle nearer than 10.
  if (vehicle.IsDie() || vehicle.IsHelicopter() || mThing.DistanceTo(vehicle) >= kNear * Values.TriggerRadius ||
      !IsInValidDamageHeight(Position, vehicle.GetPosition()))
    return false;
  std::array<Ref<engine::Collider>, 10> met;
  const std::size_t count =
      engine::OverlapSphere(Position + engine::kUp * 0.5f, Values.TriggerRadius,
                            engine::Layers(GameActor::LAYER_ACTOR, GameActor::LAYER_ACTOR_LOCAL), met);
  // Only the first `count` entries were filled; the rest are empty and must not be dereferenced.
  return std::any_of(met.begin(), met.begin() + std::ptrdiff_t(count), [&](const auto& collider) {
    return Battlefield::GetVehicleByCollisionGameObject(&collider->Node()).get() == &vehicle;
  });
}

void RaceHitBoxBullet::UpdateCheckBoom(float DeltaTime) {
  constexpr float kInterval = 0.03f;  // s: racers are fast
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  // The subtraction stands last, so the time runs only while there is a local vehicle to test. At
  // 60 frames a second, an interval of 0.03 s gives a look in every second frame.
  if (!Values.IsNeedTrigger || !player || !player->IsLocalVehicle() || (mMineUpdateTime -= DeltaTime) >= 0) return;
  mMineUpdateTime = kInterval;
  if (!Touches(*player)) return;
  // The box stays until the server removes it, so without this longer wait a vehicle inside would
  // report again at every look.
  mMineUpdateTime = kReportAgain;
  const VehicleRace* race = player->Race();
  NetSubsystem::Send(
      PROTO_ARENA_LOGIC::TCM_VEHICLE_HIT_TRAP{.trapId = GetBulletGUID(), .ranking = race ? race->RaceRealRank() : 0});
}

void RaceHitBoxBullet::DestroyBullet() {
  if (!IsAlive()) return;
  mThing.SetVisible(false);
  PlayExploredEffect();
  BattleBulletBase::DestroyBullet();
}

// ---- RaceAtkBoxBullet: a box to shoot at

void RaceAtkBoxBullet::Fire(const BulletLaunch& launch) {
  RaceHitBoxBullet::Fire(launch);
  // The base has just laid the box on its ground place; the launch point replaces that, or the box
  // couldn't hang in the air.
  Position = mHitEnity.HitPos = launch.Start;
  GetGameObject()->SetPosition(Position);
}

// Writes the trap's number on every collider of the body, as a shell may hit any of them. GetOrAdd
// reuses an existing component, so marking again just changes the number, and -1 takes the mark
// off.
static void Mark(const engine::Node& body, int trap) {
  std::vector<Ref<engine::Collider>> hulls;
  body.Collect(hulls, engine::Include::All);
  for (const auto& hull : hulls) hull->Node().GetOrAdd<RaceAtkBoxParam>()->TrapId = trap;
}

void RaceAtkBoxTrap::CreateTarp(Vec3 FirePos) {
  if (mBullet || !BulletInfo) return;
  mBullet = BulletManager::Spawn(int(BulletInfo->id));
  if (!mBullet) return;
  mBullet->Fire({.Owner = VehicleOwer, .Start = FirePos});
  const Ref<engine::Node>& body = mBullet->GetGameObject();
  GameUtil::SetLayer(body, GameActor::LAYER_BOX);
  Mark(*body, BulletGUID);
  mThing.Init(body);
  mThing.Lay(FirePos, 0);
}

void RaceAtkBoxTrap::OnUpdate(float) {
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  if (player && mBullet)
    mThing.SetVisible(player->IsFreeView ||
                      mThing.DistanceTo(*player) <= player->Data()[ActPropDef::ViewDistance] - ViewDistance);
}

void RaceAtkBoxTrap::DestroyBullet() {
  if (!mBullet) return;
  // Unmarked while the body is still at hand, so that its colliders no longer name this trap.
  Mark(*mBullet->GetGameObject(), -1);
  mBullet->DestroyBullet();
}

void RaceAtkBoxTrap::Vanish() {
  if (!mBullet) return;
  Mark(*mBullet->GetGameObject(), -1);
  mBullet->Vanish();
}
