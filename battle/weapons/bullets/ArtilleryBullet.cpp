/*
 * Flies a shell along a curve to its target, warns with rings on the ground and ends the flight on
 * a hit or shortly after the planned time. Fire fixes the curve and its duration. UpdateBullet
 * then advances the logical position and tests the path, and LateUpdateBullet moves the model
 * after it. The object serves several flights, so Fire also resets what the last one left behind.
 */
#include "battle/weapons/bullets/ArtilleryBullet.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/weapons/FellTrees.h"
#include "battle/weapons/ShellArc.h"
#include "battle/weapons/skills/BattleSkillBase.h"
#include "core/event/TimerSubsystem.h"
#include "core/util/Geometry.h"
#include "engine/physics/query.h"
#include "engine/render/camera.h"
#include "engine/render/line.h"
#include "tables/rows_battle.h"

#include <algorithm>

using engine::Vec3;
using A = GameActor;

void ArtilleryBullet::InitBullet(const StdBullet& row, Ref<engine::Node> model) {
  FlyingBullet::InitBullet(row, model);
  mTrail = model->GetBelow<engine::Trail>(engine::Include::All);
}

void ArtilleryBullet::Fire(const BulletLaunch& launch) {
  constexpr engine::Color kOwn{0, 1, 0, 1}, kEnemy{1, 0, 0, 1};
  Launched(launch);
  Position = mPos = mLastPos = launch.FirePos ? launch.FirePos->Position() : launch.Start;
  mDir = launch.Owner ? launch.Owner->GetFireYawDirection() : launch.Dir;
  mTargetPos = launch.TargetPos + Normalize(launch.TargetPos - mPos);  // a little into the ground
  mBulletTime = 0;
  // Based on the straight distance, not the longer arc: 100 m at a speed of 50 takes 2 s. The
  // minimum keeps the later division by this time valid at point-blank range.
  mBulletLifeTime = std::max(0.05f, Distance(launch.TargetPos, mPos) / GetBulletSpeed());
  constexpr float kNear = 25;  // m; that far a vehicle drives during the flight
  const Ref<VehicleBase> player = VehicleLocalPlayer::GetVehicle();
  const bool own = player && launch.Owner == player;
  // With a damage radius of 10, an enemy shell shows its ring if the player is less than 35 m from
  // the target. This is decided once, at the shot.
  const bool threatens =
      player && launch.Owner && !launch.Owner->IsTeam(*player) &&
      GameUtil::DistanceWithoutY(player->GetPosition(), launch.TargetPos) < Values.DamageRadius + kNear;
  for (GroundLine* ring : {&mRing, &mClosing}) {
    ring->SetColor(own ? kOwn : kEnemy);
    ring->Hide();  // the last flight's may still be there
  }
  if (own || threatens) mRing.Ring(launch.TargetPos, Values.DamageRadius);
  GetGameObject()->SetPose(mPos, engine::LookRotation(mDir));
  // Cleared after the move to the muzzle, or the trail could streak across from the last flight's
  // end.
  if (mTrail) mTrail->Clear();
  StartFlight();
  AssumeFarHit(mPos, mDir);
}

void ArtilleryBullet::UpdateBullet(float DeltaTime) {
  // The curve clamps its share at 1, so the shell waits at its end meanwhile: a 2 s flight
  // explodes after 2.1 s.
  constexpr float kOver = 1.05f;  // share of the flight time; then the shell explodes without a hit
  if (!IsAlive()) return;
  const Vec3 from = Position;
  mBulletTime += DeltaTime;
  const float t = mBulletTime / mBulletLifeTime;
  const Vec3 to = GetBezierPosition(mPos, mTargetPos, mDir, t);
  // Stands as the place of the explosion if time runs out; a hit in UpdateFire replaces it.
  mHitEnity.HitPos = to;
  if (t > kOver) mHitEnity.HitType = HitType_Ground;
  // The second cast covers the last two steps, so that no thin obstacle between them is missed.
  if (t > kOver || UpdateFire(from, to) || UpdateFire(mLastPos, to)) return DestroyBullet();
  Position = to;
  // Now one step behind `Position`. On the first step both are the muzzle, so the two casts are
  // the same.
  mLastPos = from;
}

void ArtilleryBullet::LateUpdateBullet(float) {
  if (!IsAlive()) return;
  const Vec3 before = GetGameObject()->Position(), way = Position - before;
  // Keeps the old rotation when the model has hardly moved, as a zero vector gives no direction.
  GetGameObject()->SetPose(Position, Length(way) > 0.001f ? engine::LookRotation(way) : GetGameObject()->Rotation());
  // Halfway through the flight, a radius of 10 gives an inner ring of 5. It meets the centre as
  // the flight time ends.
  const float left = 1 - mBulletTime / mBulletLifeTime;
  if (mRing.Shown() && left > 0) mClosing.Ring(mTargetPos, left * Values.DamageRadius);
  if (const auto camera = engine::Camera::Main())
    for (GroundLine* ring : {&mRing, &mClosing}) ring->KeepThin(*camera);
}

// Only helicopters are hit directly. Anything else makes the shell explode, which damages all vehicles around it.
bool ArtilleryBullet::UpdateFire(Vec3 Start, Vec3 End) {
  constexpr auto kVehicles = engine::Layers(A::LAYER_ACTOR, A::LAYER_ACTOR_LOCAL);
  constexpr auto kStops =
      kVehicles | engine::Layers(A::LAYER_WATER, A::LAYER_BUNKER, A::LAYER_TERRAIN, A::LAYER_BRIDGE, A::LAYER_JUMP);
  engine::RayHit hit;
  if (!engine::Linecast(Start, End, kStops, &hit)) return false;
  const Ref<engine::Node> object = &hit.collider->Node();
  const bool vehicle = engine::Layers(object->Layer()) & kVehicles;
  const Ref<VehicleBase> met = vehicle ? Battlefield::GetVehicleByCollisionGameObject(object) : nullptr;
  // The flight begins at the owner's gun, so the owner's vehicle must not stop the shell.
  if (met && met == BulletOwer()) return false;
  mHitEnity.HitPos = hit.point;
  mHitEnity.HitNormal = hit.normal;
  mHitEnity.Distance = Length(hit.point - mPos);
  // Any other vehicle is left out and counts as a ground hit.
  mHitEnity.HitVehicle = met && met->IsHelicopter() ? met : nullptr;
  mHitEnity.HitType = mHitEnity.HitVehicle                ? HitType_Vehicle
                      : object->Layer() == A::LAYER_WATER ? HitType_Water
                                                          : HitType_Ground;
  if (!mHitEnity.HitVehicle && BulletOwer()) FellTrees(*BulletOwer(), mHitEnity.HitPos, Values.DamageRadius);
  return true;
}

void ArtilleryBullet::DestroyBullet() {
  constexpr float kRingStays = 1;  // s
  if (!IsAlive()) return;
  FlyingBullet::DestroyBullet();
  mClosing.Hide();
  // The shell may have been fired again within this second. Then the ring belongs to the new
  // flight and has to stay.
  TimerSubsystem::After(kRingStays, {*this, [this] {
                                       if (!IsAlive()) mRing.Hide();
                                     }});
}
