/*
 * Keeps the point and the vehicle that a vehicle aims at, reports changes of that target through
 * the lockstep and turns the view or the gun towards it. UpdateCollimation refreshes the aim point
 * and the spread for the vehicle that the camera follows. UpdateAimedTarget treats the local
 * vehicle differently from others: it eases the player's camera, but sets the gun's angles
 * directly for the rest. The targets set during a frame are compared with the last one sent in
 * UpdateSyncAimedTarget.
 */
#include "battle/vehicle/aiming/VehicleAiming.h"

#include "battle/actions/WeaponActions.h"
#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/aiming/VehicleCollimation.h"
#include "battle/weapons/Scatter.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "engine/math/trig.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_vehicle.h"

#include <cmath>

using engine::Vec3;

VehicleAiming::VehicleAiming() = default;
VehicleAiming::~VehicleAiming() = default;
// The cast isn't checked: this class has to be a base of VehicleBase, and Self() can't be used
// while it is being constructed or destroyed.
VehicleBase& VehicleAiming::Self() { return static_cast<VehicleBase&>(*this); }
const VehicleBase& VehicleAiming::Self() const { return static_cast<const VehicleBase&>(*this); }

VehicleCollimation& VehicleAiming::GetVehicleCollimation() {
  // Created at first use, as the constructor can't call into VehicleBase yet.
  if (!vehicleCollimation_) vehicleCollimation_ = Self().CreateVehicleCollimation();
  return *vehicleCollimation_;
}

void VehicleAiming::UpdateCollimation(float DeltaTime) {
  if (!Self().IsCameraFocused()) return;
  // The artillery's collimation reads the scales that the loop below changes, so it works with
  // those of the previous frame.
  GetVehicleCollimation().UpdateVehicleCollimation(DeltaTime);
  for (const auto& group : Self().GetVehicleWeapons()) group->UpdateCollimationScale(DeltaTime);
}

// ---- aim point

Vec3 VehicleAiming::GetAimedFireTargetPosition(bool WithRandom) {
  const auto& weapon = Self().ActivedWeapon;
  // Without an active weapon there is no precision to scatter with, so the exact point is
  // returned.
  if (!WithRandom || !weapon) return cachedAimedFireTargetPosition_;
  // A radius of 3 and a precision of 0.5 scatter within 1.5.
  return Scatter(Self().GetCameraTargetPosition(true), cachedAimedFireTargetPosition_,
                 GetVehicleCollimation().GetFireRadiusDistance() * weapon->CollimationPrecision);
}

float VehicleAiming::GetFireDistance() {
  return Length(cachedAimedFireTargetPosition_ - Self().GetCameraTargetPosition(true));
}

// ---- targets

// Called at the end of each frame, so that only the last of several targets is sent.
void VehicleAiming::UpdateSyncAimedTarget() {
  const bool local = Self().IsLocalVehicle();
  // No target is sent as -1, so losing one is reported too.
  const int target = mCachedAimedTarget ? mCachedAimedTarget->GetVehicleID() : -1;
  if ((!local && !Self().IsAIController()) || syncAimedTargetID_ == target) return;
  const SyncAimTargetAction action(Self().GetVehicleID(), target);
  LockStepManager& engine = LockStepManager::Instance();
  if (!local)
    engine.SendOnly(action);
  else if (!engine.AddAction(action))
    return;  // the run waits, as after a reconnection: again in the next frame
  syncAimedTargetID_ = target;
}

void VehicleAiming::KeepAimedTarget() {
  // Marks the current target as sent already, so that UpdateSyncAimedTarget stays quiet until it
  // changes.
  syncAimedTargetID_ = mCachedAimedTarget ? mCachedAimedTarget->GetVehicleID() : -1;
}

void VehicleAiming::SetCameraAimedTarget(const Ref<VehicleBase>& target) { mCachedCameraAimedTarget = target; }

void VehicleAiming::SetCameraAimedTargetInGrass(const Ref<VehicleBase>& target) {
  // Without this test, an unchanged target would have its outline switched off and on at each
  // call.
  if (target == mCachedCameraAimedTargetInGrass) return;
  if (mCachedCameraAimedTargetInGrass) mCachedCameraAimedTargetInGrass->OutlineVehicle(false);
  mCachedCameraAimedTargetInGrass = target;
  if (target) target->OutlineVehicle(true);
}

void VehicleAiming::ClearAimedTarget() {
  SetAimedTarget(nullptr);
  SetAimedTargetDump(nullptr);
  SetCameraAimedTarget(nullptr);
}

float VehicleAiming::GetAutoAimedCollimationRadius() const {
  const StdVehicle* row = Self().Data().StdVehicle();
  if (!row) return 0;
  const float radius = CameraView::Ins().CameraKickoff() ? row->auto_collimation_cam_kickoff_radius_factor
                                                         : row->auto_collimation_radius_factor;
  // The radius is 0 up to a camera distance of 10, half at 15 and full from 20 on.
  return radius * engine::Clamp01((Self().GetVehicleCameraDistance() - 10) / 10);
}

bool VehicleAiming::LosesTarget(const VehicleBase& target) const {
  const VehicleBase& self = Self();
  // One reason is enough. Besides the target's state, the vehicle itself must be able to fire and
  // to turn its turret.
  return self.IsDie() || target.IsDie() || target.IsTeam(self) || target.GetVehicleView() != View_InView ||
         target.HideInGrassViewFlag || !target.IsRenderable(true) || !self.CanFireRotate || !self.CanFire;
}

// ---- turning towards a target

namespace {

// Whether the target is closer than this many widths of the hull: vehicles don't turn towards such points. `factor`
// rises from 0 to 1 shortly before that distance.
bool IsNear(const VehicleBase& vehicle, Vec3 target, Vec3 camera, float& factor) {
  constexpr float kWidths = 10, kEased = 0.2f;
  // A hull 3 m wide has a reach of 30 m. The factor is 0 up to 24 m, 0.5 at 27 m and 1 from 30 m
  // on. A width of 0 counts nothing as near and avoids the division.
  const float reach = kWidths * vehicle.GetBodySize().x, far = GameUtil::DistanceWithoutY(target, camera);
  factor = reach > 0 ? engine::Clamp01((far / reach - 1 + kEased) / kEased) : 1;
  return far < reach;
}

// Degrees, positive upwards: 10 m ahead and 10 m up give 45.
float PitchTo(Vec3 way) { return trig::Atan2(way.y, GameUtil::DistanceWithoutY(way)) * trig::kDegrees; }

}  // namespace

void VehicleAiming::UpdateAimedTarget(float /*DeltaTime*/, bool ForceUpdate) {
  VehicleBase& self = Self();
  const bool local = self.IsLocalVehicle();
  const Ref<VehicleBase> target = GetAimedTarget();
  // Without a target, only the local vehicle goes on, and only if its view is locked to the aim
  // point and it isn't a helicopter.
  if (!target && (!LockCameraViewToFireTarget || !local || self.IsHelicopter())) return;
  if (local) {
    if (target && LosesTarget(*target)) ClearAimedTarget();
    if (self.ReleaseAimedTarget) SetAimedTargetDump(nullptr);
  }
  const Vec3 camera = self.GetCameraTargetPosition(true);
  Vec3 at = aimedTargetDump_ ? aimedTargetDump_->Position() : cachedCameraAimedTargetPosition_;
  // Other vehicles aim at the middle of their target in any case, the local one only with this
  // flag; otherwise the point chosen above stays.
  if (target && (!local || EnabledAimedTargetBodyCenter)) at = MiddleOf(*target);
  float share = 1;
  // With neither target, a point too close leaves the view as it is. The share computed here isn't
  // used further.
  if (!target && !GetCameraAimedTarget() && IsNear(self, at, camera, share)) return;

  AimedTargetInsideAimedDistance = false;
  share = 1;
  // A forced update, or a vehicle under the camera's aim, turns the view fully, with a share of 1.
  if (!ForceUpdate && local && !GetCameraAimedTarget()) {
    AimedTargetInsideAimedDistance = IsNear(self, at, camera, share);
    // For weapons that fire without a pause the share of 0 leaves the angles as they are, so the
    // player steers the view alone.
    if (self.ActivedWeapon && !self.ActivedWeapon->WeaponLockAimedNonTarget()) {
      AimedTargetInsideAimedDistance = true;
      share = 0;
    }
  }
  // The setters with YawAngle in their names take the pitch, the others the heading.
  const float heading = GameUtil::GetVectorAngle(at - camera), pitch = PitchTo(at - camera);
  if (!local) {
    self.SetFireAngle(heading);
    self.SetFireYawAngle(pitch);
    return;
  }
  if (!GameSetting::AimedHelper()) {
    self.YawAngleDeltaValue = 0;  // it may have been switched off in the scope
    return;
  }
  // The share sets how much of the turn is made in this call: from 10 to 20 degrees, 0.5 gives 15,
  // while 0 stays and 1 arrives at once.
  self.SetCameraFollowAngle(GameUtil::LerpAngle(self.GetCameraFollowAngle(), heading, share));
  // In the scope view the camera has another height, so the limits of the gun's pitch are shifted by the difference.
  const float plain = PitchTo(at - self.GetCameraTargetPosition(false));
  self.YawAngleDeltaValue = GameUtil::DeltaAngle(self.GetClampYawAngle(plain), self.GetClampYawAngle(pitch));
  self.SetCameraFollowYawAngle(GameUtil::LerpAngle(self.GetCameraFollowYawAngle(), pitch, share));
}
