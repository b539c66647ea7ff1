/*
 * Moves a helicopter's model smoothly after its logic position, leans it with its manoeuvres, and
 * lets it spin down to the ground when it is destroyed. Each step first moves `cachedPosition_`,
 * by Follow or, during the crash, by Fall; then Lean changes the angles in `lean_`, and Place
 * writes both to the model. Rotors, engine sound and smoke come after that. The shown position
 * therefore lags behind the vehicle's, except after SynVheicleStateImmediate, which sets it
 * outright.
 */
#include "battle/visual/HelicopterVehicleVisual.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/Rotors.h"
#include "battle/visual/VehicleBattleCurve.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "tables/rows_vehicle.h"

#include <algorithm>
#include <cmath>

using engine::Node;
using engine::Vec3;
using GameUtil::LerpAngle;

// ---- loading

void HelicopterVehicleVisual::LoadModel(Ref<Node> model, Ref<Node> root) {
  VehicleVisual::LoadModel(model, root);
  // The turret, smoke and rotors below are built from the parts that the base class has just
  // found; without a body there is nothing to set up.
  if (!mParts.body) return;
  turret_ = VehicleTurret(mVehicle, mParts);
  engine_ = EngineSound(mVehicle, mModel);
  for (const auto& pipe : mParts.exhausts) smoke_.Add(pipe, "razi_fx_yanchen");
  ShowRotors(mParts.rotors, true);
  ProcessMeshShadowing(GameSetting::Quality());
}

void HelicopterVehicleVisual::DestoryVheicle() {
  smoke_.Clear();
  turret_ = {};
  VehicleVisual::DestoryVheicle();
}

Vec3 HelicopterVehicleVisual::GetVehicleBodyCenterPosition() const {
  // Uses the shown position and lean, not the logic ones, so the centre matches what the player
  // sees, apart from the bobbing that Place adds.
  return mModel ? cachedPosition_ + engine::FromEuler(lean_) * Shape().center : mVehicle.GetPosition();
}

// ---- flight

void HelicopterVehicleVisual::UpdateVisualMovement(float DeltaTime, bool) {
  if (!mModel || !mParts.body) return;
  if (doDieAnimation_)
    Fall(DeltaTime);
  else
    Follow(DeltaTime);
  Lean(DeltaTime);
  Place();
  UpdateRotators(DeltaTime);
  engine_.Update(DeltaTime);
  const bool flies = !mVehicle.IsDie() && mVehicle.IsStillMoving() && mVehicle.IsRenderable(true);
  // A falling wreck smokes although it is dead; once it has landed, this smoke ends.
  smoke_.Blow((doDieAnimation_ || flies) && GameSetting::Quality() != EQuality_Low);
}

// The average of this step and the last one. The helicopter rises quickly over cover, and sinks slowly behind it.
void HelicopterVehicleVisual::Follow(float DeltaTime) {
  constexpr float kRise = 3.5f, kSink = 1.2f;  // share of the difference per second
  const Vec3 place = mVehicle.GetPosition();
  const Vec3 step = GameUtil::Flat(place - cachedPosition_) * std::min(1.f, GameActor::ScaleFactor(4) * DeltaTime);
  // At 0.02 s per frame it climbs 7 percent of the difference but sinks only 2.4 percent. A wreck
  // uses the quick rate downwards too.
  const float rate = place.y > cachedPosition_.y || mVehicle.IsDie() ? kRise : kSink;
  const float height = engine::Lerp(cachedPosition_.y, place.y, std::min(1.f, rate * DeltaTime));
  cachedPosition_ += (step + lastStep_) * 0.5f;
  // Height is set after the averaged step, because it follows its own rate and must not be
  // averaged as well.
  cachedPosition_.y = height;
  lastStep_ = step;
}

void HelicopterVehicleVisual::Lean(float DeltaTime) {
  const ::StdVehicle* row = mVehicle.Data().StdVehicle();
  if (!row) return;
  // Pitch closes a share of the gap per second and so eases out; roll, below, turns at a steady
  // number of degrees per second.
  const auto pitch = [&](float to, float rate) { lean_.x = LerpAngle(lean_.x, to, std::min(1.f, rate * DeltaTime)); };
  const auto roll = [&](float to, float rate) { lean_.z = GameUtil::MoveTowardsAngle(lean_.z, to, rate * DeltaTime); };
  if (mVehicle.IsDie()) {                     // a wreck lies on its side
    constexpr float kTips = 16, kSpeed = 50;  // degrees; degrees per second
    roll(kTips, kSpeed);
    // Returns before the heading is touched: during the crash Fall spins it, and afterwards the
    // wreck keeps the heading it landed with.
    return pitch(0.5f * row->helicopter_front_angle, 5);
  }

  constexpr float kHovers = 5;  // degrees, nose down
  const EMoveDirection way = mVehicle.GetMoveDirection();
  if (way == Move_Backward)
    pitch(-row->helicopter_back_angle, row->back_angle_change);
  else
    pitch(way == Move_Forward ? row->helicopter_front_angle : kHovers, row->front_angle_change);
  // Turning takes precedence over flying sideways, so doing both leans the helicopter as a turn
  // does. A lean to the right is negative.
  const ERotateDirection turn = mVehicle.GetRotateDirection();
  if (turn != Rotate_None)
    roll(turn == Rotate_Right ? -row->helicopter_side_angle : row->helicopter_side_angle, 15 * row->side_angle_change);
  else if (mVehicle.IsShiftLeft() || mVehicle.IsShiftRight())
    roll(mVehicle.IsShiftRight() ? -row->helicopter_sidefly_angle : row->helicopter_sidefly_angle,
         15 * row->sidefly_angle_change);
  else
    roll(0, 18.75f * row->side_angle_change);
  lean_.y = LerpAngle(lean_.y, mVehicle.GetAngle(), std::min(1.f, GameActor::ScaleFactor(2.5f) * DeltaTime));
  // The time wraps at the curve's length. A length of 0 is left out, as there would be no
  // remainder to take.
  if (const auto curves = VehicleBattleCurve::Instance(); curves && curves->sHelicopterWaveCurveTime > 0)
    updateTime_ = std::fmod(updateTime_ + DeltaTime, curves->sHelicopterWaveCurveTime);
}

void HelicopterVehicleVisual::Place() {
  const ::StdVehicle* row = mVehicle.Data().StdVehicle();
  const auto curves = VehicleBattleCurve::Instance();
  const bool bobs = row && curves && !mVehicle.IsDie();
  const float wave = bobs ? row->helicopter_wave_anim_amount * curves->sHelicopterWaveCurve.At(updateTime_) : 0;
  // The bobbing is added only to what is shown; in `cachedPosition_` it would feed back into the
  // next step.
  mModel->SetPosition(cachedPosition_ + engine::kUp * wave);
  mParts.body->SetRotation(engine::FromEuler(lean_));
}

void HelicopterVehicleVisual::UpdateVisualFire(float DeltaTime, bool force) {
  if (!mVehicle.IsDie()) turret_.Turn(DeltaTime, force);
}

void HelicopterVehicleVisual::SynVheicleStateImmediate() {
  if (!mModel || !mParts.body) return;
  cachedPosition_ = mVehicle.GetPosition();
  // The last step must go too, or Follow would average it into the first move from the new place.
  lastStep_ = {};
  lean_ = {0, mVehicle.GetAngle(), 0};
  Place();
  turret_.Snap();
}

// ---- rotors

void HelicopterVehicleVisual::UpdateRotators(float DeltaTime) {
  constexpr float kSpeed = 750;  // degrees per second
  if (mVehicle.IsDie() || !mVehicle.IsRenderable(true)) return;
  TurnRotors(mParts.rotors, kSpeed * DeltaTime);
}

// ---- destruction

void HelicopterVehicleVisual::OnDie(bool dieFlag, bool playAudio) {
  VehicleVisual::OnDie(dieFlag, playAudio);
  ShowRotors(mParts.rotors, false);
  doDieAnimation_ = true;
  // The explosion waits for the ground: Fall reads this flag when the wreck arrives.
  explodes_ = playAudio;
  dieAnimationSpeed_ = 2.5f;
  dieAnimationRotateSpeed_ = 200;
}

// The logic position is already where the wreck will land.
void HelicopterVehicleVisual::Fall(float DeltaTime) {
  constexpr float kGravity = 20, kFastest = 30, kThere = 0.1f;  // m/s²; m/s; m
  // From 2.5 m/s the fall reaches its limit of 30 m/s after 1.375 s, and the spin grows from 200
  // to 400 degrees per second within 1 s.
  dieAnimationSpeed_ = std::min(dieAnimationSpeed_ + kGravity * DeltaTime, kFastest);
  dieAnimationRotateSpeed_ = std::min(dieAnimationRotateSpeed_ + 200 * DeltaTime, 400.f);
  lean_.y += dieAnimationRotateSpeed_ * DeltaTime;
  const Vec3 way = mVehicle.GetPosition() - cachedPosition_;
  const float left = Length(way);
  // The share is capped at 1, so the wreck stops at its target instead of passing it; the test for
  // 0 avoids a division by zero on arrival.
  cachedPosition_ += way * (left > 0 ? std::min(1.f, dieAnimationSpeed_ * DeltaTime / left) : 0);
  if (cachedPosition_.y > mVehicle.GetPosition().y + kThere) return;
  // Cleared before the explosion, so that it happens once and Follow takes over from the next
  // frame.
  doDieAnimation_ = false;
  lastStep_ = {};
  if (!explodes_) return;
  Explode();
  Burn();
}

void HelicopterVehicleVisual::OnRelive() {
  VehicleVisual::OnRelive();
  doDieAnimation_ = false;
  ShowRotors(mParts.rotors, true);
  // Comes last, as the helicopter may be far from its wreck: it is set down at the vehicle's
  // position, level, instead of gliding there.
  SynVheicleStateImmediate();
}
