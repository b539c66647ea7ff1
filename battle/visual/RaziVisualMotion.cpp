// RaziVehicleVisual: movement of hull and turret, engine sound, dust, wheels and tracks.
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/WreckSlide.h"
#include "battle/visual/RaziVehicleVisual.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "engine/math/trig.h"
#include "tables/rows_vehicle.h"

#include <cmath>

using engine::Vec3;

// The rates of BodyPose are meant for 30 frames per second; `rateScale` adapts them.
BodyPose::Motion RaziVehicleVisual::Motion(bool force) const {
  const bool focused = mVehicle.IsCameraFocused(), renderable = force || mVehicle.IsRenderable(true);
  engine::Vec3 place = mVehicle.GetPosition();
  // A wreck that died at height 12 over a logical height of 3 is shown at 8 after falling 4 m, and
  // never below 3.
  if (falls_) place.y = std::max(place.y, fallHeight_);
  // A falling wreck counts as in the air even if its logical position is already on the ground.
  // The followed vehicle always samples its ends, others only when renderable and not at
  // ViewLOD_2.
  return {.place = place,
          .heading = mVehicle.GetAngle(),
          .rateScale = GameActor::ScaleFactor(1),
          .fallSpeed = mVehicle.Data()[ActPropDef::VeticalSpeed] / 1000,
          .offset = mVehicle.GetTerrainHeightOffset(),
          .inAir = mVehicle.IsInAir() || falls_,
          .landed = mVehicle.IsHitingGround(),
          .backwards = mVehicle.IsMoveBackward(),
          .upright = mVehicle.IsStaticVehicle(),
          .racing = mVehicle.RacingVehicle,
          .samplesEnds = focused || (renderable && mVehicle.GetVehicleViewLOD() != ViewLOD_2),
          .turnsSmoothly = renderable,
          .fallsDead = falls_};
}

void RaziVehicleVisual::UpdateVisualMovement(float DeltaTime, bool force) {
  if (!mModel || !mParts.body) return;
  fallHeight_ -= WreckFallSpeed() * DeltaTime;
  // The fall ends when the sinking height reaches the logical position; from then on the wreck is
  // placed like other vehicles.
  falls_ = falls_ && fallHeight_ > mVehicle.GetPosition().y;
  pose_.Step(DeltaTime, Motion(force), Shape().Feet());
  // Position and rotation are written anew from pose_ in each frame. RockBody must come after
  // both, since it adds to them, and for the same reason its additions don't pile up.
  mModel->SetPosition(pose_.position + engine::kUp * (hitGround_ * landing_.Advance(DeltaTime)));
  mParts.body->SetRotation(pose_.Rotation());
  RockBody(DeltaTime);
  engine_.Update(DeltaTime, EnabledMoveingMoveEffect);
  // Disabled effects pass zero time instead of skipping the call: the smoothed speed of a living
  // vehicle then keeps its value. The smoke below reads that speed, so it has to follow.
  RunGear(EnabledMoveingMoveEffect ? DeltaTime : 0);
  smoke_.Blow(EnabledMoveingMoveEffect && std::abs(cachedMoveSpeed_) > 0.01f &&
              GameSetting::Quality() != EQuality_Low && !mVehicle.IsDie() && mVehicle.IsRenderable(true));
  if (force || mVehicle.IsRenderable(true)) arenaFakeShadow_.UpdateFakeShaow(DeltaTime, false);
}

void RaziVehicleVisual::SetHitGroundBegin(float strength) {
  hitGround_ = strength;
  landing_.Begin();
}

void RaziVehicleVisual::PlayFireEffect(const VehicleWeapon& weapon) {
  FlashInScope(weapon);
  // Must be asked before Restart, which may set the recoil running again. During a recoil the
  // stronger shot wins: 2 degrees stay 2 when a shot of 1 follows.
  if (!recoil_.Running()) fireBodyAimAmount_ = 0;
  recoil_.Restart();
  fireBodyAimAmount_ = std::max(fireBodyAimAmount_, weapon.FireBodyAnimAomunt);
}

// The hull rocks when the vehicle starts to drive, brakes or fires. The rows of the tables say by how many degrees.
void RaziVehicleVisual::RockBody(float DeltaTime) {
  const ::StdVehicle* row = mVehicle.Data().StdVehicle();
  const float recoil = fireBodyAimAmount_ * recoil_.Advance(DeltaTime);
  // Firing along the hull gives pure pitch, firing sideways pure roll of half the strength. With 4
  // degrees of recoil and the gun 60 degrees off, `along` is 0.5, which makes 2 degrees of pitch
  // and 1 of roll.
  const float along = std::abs(Dot(mVehicle.GetForward(), mVehicle.GetFireDirection()));
  const float roll = recoil * (1 - along) / 2;
  const float pitch = recoil * along + (row ? row->start_anim_amount * setOff_.Advance(DeltaTime) +
                                                  row->stop_anim_amount * brake_.Advance(DeltaTime)
                                            : 0);
  if (pitch == 0 && roll == 0) return;
  mParts.body->SetLocalRotation(mParts.body->LocalRotation() * engine::AngleAxis(pitch, engine::kRight) *
                                engine::AngleAxis(roll, engine::kForward));
  // Otherwise the lower end would sink into the ground.
  const float sinks = Shape().size.z / 2 * trig::SinDegrees(std::abs(pitch));
  // A hull 6 m long that pitches by 5 degrees dips about 0.26 m at one end, so the model rises by
  // 0.13 m.
  mModel->SetPosition(mModel->Position() + engine::kUp * (sinks / 2));
}

void RaziVehicleVisual::SynVheicleStateImmediate() {
  if (!mModel || !mParts.body) return;
  // Jumps to the goal instead of approaching it. Motion(true) treats the vehicle as renderable
  // even when it is out of sight.
  pose_.Settle(Motion(true), Shape().Feet());
  mModel->SetPosition(pose_.position);
  mParts.body->SetRotation(pose_.Rotation());
  turret_.Snap();
  for (VehicleTrail& trail : trails_) trail.ResetTrail();
  wheels_.UpdateVehicleWheel(0, true);
  arenaFakeShadow_.UpdateFakeShaow(0, true);
}

void RaziVehicleVisual::UpdateVisualFire(float DeltaTime, bool force) {
  // A dead vehicle's turret belongs to the flight, so turret_ must not turn it; Step does nothing
  // if none was blown off.
  if (mVehicle.IsDie()) return blownOff_.Step(DeltaTime);
  turret_.Turn(DeltaTime, force);
}

// ---- wheels and tracks

// 1: forwards, 2: backwards, 0: not at all.
int RaziVehicleVisual::GetVisualMoveDirection() const {
  // The displayed hull lags behind the logical position, so the gap between them points where the
  // vehicle is going. Less than 1 cm counts as standing.
  const Vec3 way = GameUtil::Flat(mVehicle.GetPosition() - pose_.position);
  if (Length(way) < 0.01f) return 0;
  return Dot(way, pose_.Rotation() * engine::kForward) > 0 ? 1 : 2;
}

void RaziVehicleVisual::RunGear(float DeltaTime) {
  if (mVehicle.IsDie()) {  // wrecks slide on stopped wheels
    cachedMoveSpeed_ = 0;
    return;
  }
  // A speed of 10 gives 2, and from 12.5 on the value stays at 2.5.
  float wanted = engine::Clamp(std::abs(mVehicle.GetCurSpeed()) / 5, 0.f, 2.5f);
  const int direction = GetVisualMoveDirection();
  // If the vehicle neither moves nor turns, the last direction remains, and the wheels run down
  // the way they were turning.
  if (direction != 0) {
    cachedMoveDir_ = direction == 1 ? 1 : -1;
  } else if (const ERotateDirection turn = mVehicle.GetRotateDirection(); turn != Rotate_None) {
    cachedMoveDir_ = 1;
    // speed of the right side; the left side turns in the other direction
    wanted = turn == Rotate_Left ? 0.75f : -0.75f;
  }
  wheels_.UpdateVehicleWheelLOD();
  // At 30 frames per second this closes a quarter of the gap in each frame: from 0 towards 2, the
  // first step gives 0.5.
  cachedMoveSpeed_ = engine::Lerp(cachedMoveSpeed_, wanted, 7.5f * DeltaTime);
  const bool moves = std::abs(cachedMoveSpeed_) > 0.01f;
  if (moves)
    for (VehicleTrail& trail : trails_) trail.UpdateTrail(DeltaTime, !mVehicle.IsInAir());
  if (!mVehicle.IsRenderable(true) || (!moves && !mVehicle.IsCameraFocused())) return;
  const bool stopped = std::abs(mVehicle.GetCurSpeed()) < 0.001f;
  wheels_.UpdateVehicleWheel(engine::Clamp(cachedMoveSpeed_ * DeltaTime * cachedMoveDir_, -1.f, 1.f), stopped);
}
