#include "battle/vehicle/aiming/VehicleAngles.h"

#include "battle/actions/ControlActions.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/aiming/DrivingGuide.h"
#include "core/setting/GameSetting.h"
#include "core/stage/StageSubsystem.h"
#include "core/util/Geometry.h"
#include "io/input/CameraInput.h"
#include "scene/camera/CameraView.h"

#include <algorithm>
#include <cmath>

using engine::Quat;
using engine::Vec3;
using GameUtil::Signed180;

namespace {

constexpr float FIRE_CAM_TURN_SPEED_X = 4, FIRE_CAM_TURN_SPEED_Y = 2.5f;  // degrees per unit of input and second

// The rotation for a heading and a pitch.
Quat Pointing(float angle, float yawAngle) {
  return engine::AngleAxis(angle, engine::kUp) * engine::AngleAxis(-yawAngle, engine::kRight);
}

}  // namespace

VehicleBase& VehicleAngles::Self() { return static_cast<VehicleBase&>(*this); }
const VehicleBase& VehicleAngles::Self() const { return static_cast<const VehicleBase&>(*this); }

// ---- limits

FireRange VehicleAngles::GetFireRange() const {
  const auto& weapon = Self().ActivedWeapon;
  if (!weapon) return {};
  // In missions, guns without a range of pitch point slightly down.
  if (Battlefield::IsPveBattleMode() && weapon->FireYawAngleMin == 0 && weapon->FireYawAngleMax == 0) return {-16, -16};
  return {weapon->FireYawAngleMin, weapon->FireYawAngleMax};
}

float VehicleAngles::Limited(float angle, float delta) const {
  const float body = Signed180(Self().GetVehicleBodyYawAngle());
  const FireRange range = GetFireRange();
  return engine::Clamp(Signed180(angle), body + range.YawMin + delta, body + range.YawMax + delta);
}

float VehicleAngles::GetClampYawAngle(float YawAngle) const { return GameUtil::Angle0To360(Limited(YawAngle, 0)); }
void VehicleAngles::SetFireYawAngle(float angle) { targetFireYawAngle_ = Limited(angle, YawAngleDeltaValue); }

void VehicleAngles::SetCameraFollowYawAngle(float angle) {
  float limited = Limited(angle, YawAngleDeltaValue);
  if (Self().IsHelicopter()) limited = engine::Clamp(Signed180(angle), -89.5f, std::max(limited, -89.5f));
  mCameraYawAngle = GameUtil::Angle0To360(limited);
}

// ---- input

void VehicleAngles::UpdateCamAxisDelta() {
  const Battlefield* arena = Battlefield::Now();
  if (!Self().IsCameraFocused() || !arena || !arena->IsGameStart()) return;
  const auto& speed =
      CameraView::Ins().CameraKickoff() ? GameSetting::CamKickoffRotateSpeed : GameSetting::CamRotateSpeed;
  const float factor = GameSetting::GetCameraRotateFactor(speed());
  const Vec3 axis = CameraInput::Ins().GetVehicleCameraAxis(&Self());
  mCachedCamAxisDelta = {factor * axis.x, factor * axis.y, axis.z};
}

namespace {

// In the tutorial, players can't turn the view past the direction that they should look in.
float LimitedByGuide(float angle) {
  constexpr float kAhead = 355;  // degrees; beyond that, the view was turned back a little
  const DrivingGuide& guide = DrivingGuide::Ins();
  if (!guide.RightSlideFireRotate || !StageSubsystem::IsGuideStage()) return angle;
  const float from = guide.CacheCameraFollowAngle, to = *guide.RightSlideFireRotate;
  const float turned = GameUtil::Angle0To360(angle - from);
  return turned > GameUtil::Angle0To360(to - from) && turned < kAhead ? to : angle;
}

}  // namespace

// The same movement of the mouse turns the view equally far at any frame rate, so a constant replaces the frame time.
void VehicleAngles::UpdateCameraRotateInput(float) {
  if (!Self().IsCameraFocused()) return;
  const float DeltaTime = (CameraView::Ins().CameraKickoff() ? 0.2f : 1) / 30;
  const engine::Vec2 delta{mCachedCamAxisDelta.x, mCachedCamAxisDelta.y};
  const float angle = GameUtil::Angle0To360(mCameraAngle + FIRE_CAM_TURN_SPEED_X * delta.x * DeltaTime);
  SetCameraFollowAngle(delta.x > 0 ? LimitedByGuide(angle) : angle);
  SetCameraFollowYawAngle(mCameraYawAngle + FIRE_CAM_TURN_SPEED_Y * delta.y * DeltaTime);
  CountTurn(delta, DeltaTime);
}

// Sends the direction to the other clients at the start and at the end of a turn, and in between if their turret could
// fall behind.
void VehicleAngles::CountTurn(engine::Vec2 delta, float DeltaTime) {
  if (Length(delta) <= 0.1f) {
    if (std::exchange(turning_, false) || Strayed()) SyncFireHeadRotate();
    lastRotateH_ = lastRotateY_ = 0;
    return;
  }
  const bool first = !std::exchange(turning_, true);
  lastRotateH_ += std::abs(FIRE_CAM_TURN_SPEED_X * delta.x * DeltaTime);
  lastRotateY_ += std::abs(FIRE_CAM_TURN_SPEED_Y * delta.y * DeltaTime);
  const LockStepManager& engine = LockStepManager::Instance();
  const float most =
      GameUtil::GetMaxRotPerGameTurn(engine.FrameLength(), GetFireRotateSpeed()) * float(engine.FramePerTurn() - 1);
  if (!first && lastRotateH_ <= most && lastRotateY_ <= most) return;
  if (!first) lastRotateH_ = lastRotateY_ = 0;
  SyncFireHeadRotate();
}

// Whether the gun doesn't point where the other clients show it: the aim assist turns it as well, and at first nothing
// was sent.
bool VehicleAngles::Strayed() const {
  constexpr float kSeen = 2;  // degrees; a visible difference
  return !sent_ || std::abs(GameUtil::DeltaAngle(sent_->x, targetFireAngle_)) > kSeen ||
         std::abs(GameUtil::DeltaAngle(sent_->y, targetFireYawAngle_)) > kSeen;
}

void VehicleAngles::SyncFireHeadRotate() {
  if (!Self().IsLocalVehicle()) return;
  if (LockStepManager::Instance().AddAction(FireRotAction(Self().GetVehicleID(), targetFireAngle_, targetFireYawAngle_,
                                                          Self().GetCurrentArtilleryTargetDistance())))
    sent_ = {targetFireAngle_, targetFireYawAngle_};
}

void VehicleAngles::UpdateCameraRotate() {
  if (!Self().IsCameraFocused()) return;
  mCameraAngleRotation = Pointing(mCameraAngle, mCameraYawAngle);
  const VehicleVisual* visual = Self().GetVehicleVisual();
  isFireDirectionAlignmentCameraDirection_ =
      visual && engine::Angle(visual->GetVehicleFireDirection(), GetCameraDirection()) < 2.5f;
}

void VehicleAngles::UpdateCameraToFireRotate() {
  if (!Self().IsLocalVehicle() || !Self().CanFireRotate) return;
  SetFireAngle(mCameraAngle);
  SetFireYawAngle(mCameraYawAngle);
}

// ---- rotation of the turret

float VehicleAngles::GetFireRotateSpeed() const {
  const auto& weapon = Self().ActivedWeapon;
  if (!weapon) return 1;
  if (!Self().IsHelicopter()) return weapon->WeaponFireRotateSpeed;
  switch (weapon->WeaponType) {  // helicopters have a mount for each kind of weapon
    case EVehicleEquipmentType::Equipment_CassetteCannon: return weapon->CannonWeaponFireRotateSpeed;
    case EVehicleEquipmentType::Equipment_CassetteGun: return weapon->GunWeaponFireRotateSpeed;
    case EVehicleEquipmentType::Equipment_Missile: return weapon->MissileWeaponFireRotateSpeed;
    default: return weapon->RocketWeaponFireRotateSpeed;
  }
}

// The rocket pods of helicopters are fixed to the hull and turn only a little way. Turrets on the ground turn all
// around, and their tables and servers needn't say so.
float VehicleAngles::Reachable(float angle) const {
  const auto& weapon = Self().ActivedWeapon;
  if (!weapon || !Self().IsHelicopter() || weapon->FireAngleMax - weapon->FireAngleMin >= 360) return angle;
  const float hull = Self().GetAngle();
  return hull + engine::Clamp(GameUtil::DeltaAngle(hull, angle), weapon->FireAngleMin, weapon->FireAngleMax);
}

void VehicleAngles::UpdateFireRotate(float DeltaTime) {
  const float speed = Self().IsRenderable(true) ? GetFireRealRotateSpeedFactor(DeltaTime) : GetFireRotateSpeed();
  simulateFireAngle_ = GameUtil::Angle0To360(
      GameUtil::MoveTowardsAngle(Reachable(simulateFireAngle_), Reachable(targetFireAngle_), speed * DeltaTime));
  simulateFireYawAngle_ = GameUtil::LerpAngle(simulateFireYawAngle_, targetFireYawAngle_, 20 * DeltaTime);
}

// The hull's rotation helps the turret, or works against it.
float VehicleAngles::GetFireRealRotateSpeedFactor(float DeltaTime) {
  const VehicleBase& self = Self();
  const float own = GetFireRotateSpeed();
  const VehicleVisual* visual = self.GetVehicleVisual();
  if (!visual) return own;
  float turn = self.IsTurningRight() ? 1.f : self.IsTurningLeft() ? -1.f : 0.f;
  if (self.IsMoveBackward()) turn = -turn;
  const float side = Cross(visual->GetVehicleFireDirection(), GetFireDirection()).y;
  const float helps = self.IsLocalVehicle() ? turn * float((side > 0) - (side < 0)) : 0;
  const float hull = std::abs(self.GetSimulateRotateAccSpeed()) * helps * self.GetRotateSpeedY();
  cachedFireRotateSpeed_ = engine::Lerp(cachedFireRotateSpeed_, std::max(hull + own, own / 2), 5 * DeltaTime);
  return cachedFireRotateSpeed_;
}

Quat VehicleAngles::GetFireYawRotation() const { return Pointing(simulateFireAngle_, simulateFireYawAngle_); }
bool VehicleAngles::IsFireAngleAlignmentCamera() const {
  return std::abs(GameUtil::DeltaAngle(simulateFireAngle_, targetFireAngle_)) < 0.01f;
}
bool VehicleAngles::IsFireDirectionAlignmentCameraDirection() const {
  return !Self().IsLocalVehicle() || !GameSetting::AimedToFire() || isFireDirectionAlignmentCameraDirection_;
}
