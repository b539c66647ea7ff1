/*
 * Moves bombs along a path fixed at their release: the elapsed share of the fall's time gives the
 * place, and the subclass supplies the curve. Each update casts from the last place to the next
 * and ends the bomb on a hit or when its time is over. Ending it shakes a nearby camera and fells
 * trees.
 */
#include "battle/weapons/strikes/Bombs.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/weapons/FellTrees.h"
#include "battle/weapons/bullets/BulletHit.h"
#include "core/util/Geometry.h"
#include "scene/camera/CameraFallow.h"

#include <algorithm>

using engine::Vec3;

void Bomb::Spawn() {
  constexpr float kScale = 5;
  FlyingBullet::Spawn();
  GetGameObject()->SetLocalScale(engine::kOne * kScale);
}

void Bomb::Fire(const BulletLaunch& launch) {
  // An ordinary launch carries no fall time, so it gets one second and no separate release point.
  Fall(launch.Owner, {launch.Start, launch.Start, launch.Dir, launch.TargetPos, 1});
}

void Bomb::Fall(const Ref<VehicleBase>& owner, const BombDrop& drop) {
  constexpr float kSoonest = 0.3f;  // s
  Launched({.Owner = owner});
  mDrop = drop;
  // The strike may have little or no time left. The minimum also keeps the share in UpdateBullet()
  // from dividing by zero.
  mDrop.Seconds = std::max(kSoonest, drop.Seconds);
  mTime = 0;
  Position = drop.Release;
  GetGameObject()->SetPose(Position, engine::LookRotation(drop.Dir));
  StartFlight();
}

void Bomb::UpdateBullet(float DeltaTime) {
  constexpr float kOver = 1.05f;  // share of the fall's time; then the bomb explodes without a hit
  if (!IsAlive()) return;
  mTime += DeltaTime;
  const float t = mTime / mDrop.Seconds;
  const Vec3 from = Position, to = PlaceAt(t);
  // Set before the cast so that a bomb whose time runs out explodes here. A fall of 2 s ends after
  // 2.1 s at the latest, give or take a frame.
  mHitEnity.HitPos = to;
  if (t > kOver) mHitEnity.HitType = HitType_Ground;
  if (t > kOver || CastBullet(*this, from, to, kStopsBombs, mHitEnity)) return DestroyBullet();
  Position = to;
  // Too short a step gives no direction to look in, so the pose stays.
  if (Length(to - from) > 0.001f) GetGameObject()->SetPose(to, engine::LookRotation(to - from));
}

void Bomb::DestroyBullet() {
  constexpr float kBlast = 5, kFelt = 45, kShake = 0.12f;  // metres; metres from the camera
  if (!IsAlive()) return;
  // The shake fades with distance: 0.12 at the camera, 0.08 at 15 metres, none from 45.
  if (const float far = GameActor::GetCameraDistance(mHitEnity.HitPos); far < kFelt)
    CameraFallow::EnableShakeEffect(kShake * (1 - far / kFelt), 0);
  if (BulletOwer()) FellTrees(*BulletOwer(), mHitEnity.HitPos, kBlast);
  FlyingBullet::DestroyBullet();
}

Vec3 AirforceSkillBullet::PlaceAt(float t) const {
  // share of the time in which it leaves the aircraft; metres before the target where it turns down
  constexpr float kOut = 0.15f, kShort = 20;
  if (t < kOut) return Lerp(mDrop.Release, mDrop.Start, t / kOut);
  const float s = (t - kOut) / (1 - kOut), far = GameUtil::DistanceWithoutY(mDrop.Start, mDrop.Target);
  // Control point of a quadratic curve that leaves Start along Dir and ends at Target. At a
  // distance of 50 metres it lies 30 metres along Dir; at 12 metres, the full 12.
  const Vec3 bend = mDrop.Start + mDrop.Dir * (far > kShort ? far - kShort : far);
  return mDrop.Start * ((1 - s) * (1 - s)) + bend * (2 * s * (1 - s)) + mDrop.Target * (s * s);
}

Vec3 AirforceBoxSkillBullet::PlaceAt(float t) const { return mDrop.Start + (mDrop.Target - mDrop.Start) * t; }
