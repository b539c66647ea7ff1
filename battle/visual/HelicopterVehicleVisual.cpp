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
  return mModel ? mCachedPosition + engine::FromEuler(lean_) * Shape().center : mVehicle.GetPosition();
}

// ---- flight

void HelicopterVehicleVisual::UpdateVisualMovement(float DeltaTime, bool) {
  if (!mModel || !mParts.body) return;
  if (bDoDieAnimation)
    Fall(DeltaTime);
  else
    Follow(DeltaTime);
  Lean(DeltaTime);
  Place();
  UpdateRotators(DeltaTime);
  engine_.Update(DeltaTime);
  const bool flies = !mVehicle.IsDie() && mVehicle.IsStillMoving() && mVehicle.IsRenderable(true);
  smoke_.Blow((bDoDieAnimation || flies) && GameSetting::Quality() != EQuality_Low);
}

// The average of this step and the last one. The helicopter rises quickly over cover, and sinks slowly behind it.
void HelicopterVehicleVisual::Follow(float DeltaTime) {
  constexpr float kRise = 3.5f, kSink = 1.2f;  // share of the difference per second
  const Vec3 place = mVehicle.GetPosition();
  const Vec3 step = GameUtil::Flat(place - mCachedPosition) * std::min(1.f, GameActor::ScaleFactor(4) * DeltaTime);
  const float rate = place.y > mCachedPosition.y || mVehicle.IsDie() ? kRise : kSink;
  const float height = engine::Lerp(mCachedPosition.y, place.y, std::min(1.f, rate * DeltaTime));
  mCachedPosition += (step + lastStep_) * 0.5f;
  mCachedPosition.y = height;
  lastStep_ = step;
}

void HelicopterVehicleVisual::Lean(float DeltaTime) {
  const ::StdVehicle* row = mVehicle.Data().StdVehicle();
  if (!row) return;
  const auto pitch = [&](float to, float rate) { lean_.x = LerpAngle(lean_.x, to, std::min(1.f, rate * DeltaTime)); };
  const auto roll = [&](float to, float rate) { lean_.z = GameUtil::MoveTowardsAngle(lean_.z, to, rate * DeltaTime); };
  if (mVehicle.IsDie()) {                     // a wreck lies on its side
    constexpr float kTips = 16, kSpeed = 50;  // degrees; degrees per second
    roll(kTips, kSpeed);
    return pitch(0.5f * row->helicopter_front_angle, 5);
  }

  constexpr float kHovers = 5;  // degrees, nose down
  const EMoveDirection way = mVehicle.GetMoveDirection();
  if (way == Move_Backward)
    pitch(-row->helicopter_back_angle, row->back_angle_change);
  else
    pitch(way == Move_Forward ? row->helicopter_front_angle : kHovers, row->front_angle_change);
  const ERotateDirection turn = mVehicle.GetRotateDirection();
  if (turn != Rotate_None)
    roll(turn == Rotate_Right ? -row->helicopter_side_angle : row->helicopter_side_angle, 15 * row->side_angle_change);
  else if (mVehicle.IsShiftLeft() || mVehicle.IsShiftRight())
    roll(mVehicle.IsShiftRight() ? -row->helicopter_sidefly_angle : row->helicopter_sidefly_angle,
         15 * row->sidefly_angle_change);
  else
    roll(0, 18.75f * row->side_angle_change);
  lean_.y = LerpAngle(lean_.y, mVehicle.GetAngle(), std::min(1.f, GameActor::ScaleFactor(2.5f) * DeltaTime));
  if (const auto curves = VehicleBattleCurve::Instance(); curves && curves->sHelicopterWaveCurveTime > 0)
    mUpdateTime = std::fmod(mUpdateTime + DeltaTime, curves->sHelicopterWaveCurveTime);
}

void HelicopterVehicleVisual::Place() {
  const ::StdVehicle* row = mVehicle.Data().StdVehicle();
  const auto curves = VehicleBattleCurve::Instance();
  const bool bobs = row && curves && !mVehicle.IsDie();
  const float wave = bobs ? row->helicopter_wave_anim_amount * curves->sHelicopterWaveCurve.At(mUpdateTime) : 0;
  mModel->SetPosition(mCachedPosition + engine::kUp * wave);
  mParts.body->SetRotation(engine::FromEuler(lean_));
}

void HelicopterVehicleVisual::UpdateVisualFire(float DeltaTime, bool force) {
  if (!mVehicle.IsDie()) turret_.Turn(DeltaTime, force);
}

void HelicopterVehicleVisual::SynVheicleStateImmediate() {
  if (!mModel || !mParts.body) return;
  mCachedPosition = mVehicle.GetPosition();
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
  Burn();
  ShowRotors(mParts.rotors, false);
  bDoDieAnimation = true;
  explodes_ = playAudio;
  mDieAnimationSpeed = 2.5f;
  mDieAnimationRotateSpeed = 200;
}

// The logic position is already where the wreck will land.
void HelicopterVehicleVisual::Fall(float DeltaTime) {
  constexpr float kGravity = 20, kFastest = 30, kThere = 0.1f;  // m/s²; m/s; m
  mDieAnimationSpeed = std::min(mDieAnimationSpeed + kGravity * DeltaTime, kFastest);
  mDieAnimationRotateSpeed = std::min(mDieAnimationRotateSpeed + 200 * DeltaTime, 400.f);
  lean_.y += mDieAnimationRotateSpeed * DeltaTime;
  const Vec3 way = mVehicle.GetPosition() - mCachedPosition;
  const float left = Length(way);
  mCachedPosition += way * (left > 0 ? std::min(1.f, mDieAnimationSpeed * DeltaTime / left) : 0);
  if (mCachedPosition.y > mVehicle.GetPosition().y + kThere) return;
  bDoDieAnimation = false;
  lastStep_ = {};
  if (explodes_) Explode();
}

void HelicopterVehicleVisual::OnRelive() {
  VehicleVisual::OnRelive();
  bDoDieAnimation = false;
  ShowRotors(mParts.rotors, true);
  SynVheicleStateImmediate();
}
