/*
 * Puts the points where the player fires and looks onto the ground, follows the shell's arc to
 * find what stops it, and eases the radius of the spread towards its new value.
 * UpdateVehicleCollimation runs these steps in order and hands the resulting points to the
 * vehicle. FollowArc relies on the mFireHitTarget set just before it.
 */
#include "battle/vehicle/aiming/ArtilleryCollimation.h"

#include "battle/vehicle/ArtilleryVehicle.h"
#include "battle/weapons/ShellArc.h"
#include "core/util/Geometry.h"
#include "engine/physics/query.h"

using engine::Layers, engine::Linecast, engine::RayHit, engine::Vec3;
using A = GameActor;

namespace {
// What stops a shell or blocks the view. Unlike the layers for the camera's target, these include
// bunkers but not water.
constexpr auto kStops = Layers(A::LAYER_BUNKER, A::LAYER_TERRAIN, A::LAYER_BRIDGE, A::LAYER_JUMP);
}  // namespace

ArtilleryCollimation::ArtilleryCollimation(ArtilleryVehicle& vehicle)
    : VehicleCollimation(vehicle), mArtilleryVehicle(vehicle) {}

std::uint32_t ArtilleryCollimation::CameraTargetLayer() const {
  return Layers(A::LAYER_WATER, A::LAYER_TERRAIN, A::LAYER_BRIDGE, A::LAYER_BUNKER_BROKEN_BUFF, A::LAYER_JUMP);
}

Vec3 ArtilleryCollimation::Under(Vec3 place) const {
  // The ray starts high up so that it also finds ground above the place: from a height of 5 m it
  // runs from 105 m down to -895 m.
  constexpr float kAbove = 100, kFar = 1000;
  RayHit hit;
  return engine::Raycast(place + engine::kUp * kAbove, -engine::kUp, kFar, CameraTargetLayer(), &hit) ? hit.point
                                                                                                      : place;
}

void ArtilleryCollimation::UpdateVehicleCollimation(float DeltaTime) {
  constexpr float kEase = 15;  // per second
  // FollowArc and Spread use ActivedWeapon without a test of their own, so this one must stay
  // ahead of them.
  if (!Vehicle.ActivedWeapon || !Vehicle.IsCameraFocused()) return;
  Vehicle.SetCameraAimedTargetInGrass(nullptr);
  Vehicle.SetTurretFireAimedTarget(nullptr);
  if (Vehicle.IsLocalVehicle()) Vehicle.ClearAimedTarget();  // players aim at places, computer opponents at vehicles
  SetFireAimedTargetParent({});
  if (!Vehicle.EnabledCollimationUpdate) return;
  // The targets above are cleared even when the update is disabled; the points from here on then
  // keep their last values.
  mFireHitTarget = Under(mArtilleryVehicle.GetArtilleryVehicleFireTargetPosition());
  // The line ends above the target, so that the ground there doesn't count as an obstacle itself.
  IsHitPositionBlockedFromCamera =
      Linecast(Vehicle.GetCameraTargetPosition(true), mFireHitTarget + engine::kUp, kStops);
  FollowArc();
  mCameraAimedTarget = Under(mArtilleryVehicle.GetArtilleryVehicleCameraTargetPosition());
  // A frame of 0.02 s covers 0.3 of the remaining difference. The clamp keeps frames longer than
  // 1/15 s from overshooting.
  mFireRadiusDistance = engine::Lerp(mFireRadiusDistance, Spread(), engine::Clamp01(kEase * DeltaTime));
  UpdateFireAimedTargetPosition(mCameraAimedTarget);
  Vehicle.SetCameraAimedTargetPosition(mCameraAimedTarget);
  Vehicle.SetAimedFireTargetPosition(mFireHitTarget);
}

// Tests each section of the shell's path, and each two together, so that no thin obstacle between them is missed.
void ArtilleryCollimation::FollowArc() {
  constexpr int kPieces = 10;
  constexpr float kNear = 2.5f;  // metres; obstacles this close to the target don't matter
  const Vec3 from = Vehicle.ActivedWeapon->GetMainWeaponFirePos(), way = Vehicle.GetFireYawDirection();
  const auto point = [&](int k) { return GetBezierPosition(from, mFireHitTarget, way, float(k) / kPieces); };
  IsBlockedByBunkers = false;
  mRealFireTargetPosition = mFireHitTarget;
  RayHit hit;
  for (int k = 0; k < kPieces; ++k) {
    // The first section has no predecessor to be joined with. The sections run from the muzzle to
    // the target, so the search ends at the first one that is blocked.
    if (!Linecast(point(k), point(k + 1), kStops, &hit) &&
        (k == 0 || !Linecast(point(k - 1), point(k + 1), kStops, &hit)))
      continue;
    // An obstacle 2 m from the target still moves the real point of impact, but doesn't mark the
    // shot as blocked.
    IsBlockedByBunkers = GameUtil::DistanceWithoutY(mFireHitTarget, hit.point) > kNear;
    mRealFireTargetPosition = hit.point;
    return;
  }
}

// Metres: the largest spread that recent movement, rotation or shots have caused.
float ArtilleryCollimation::Spread() const {
  const VehicleWeaponGroup& weapon = *Vehicle.ActivedWeapon;
  const auto wide = [&](float most, float share) { return engine::Lerp(weapon.CollimationScaleMin, most, share); };
  float share = weapon.GetMoveCollimationScale(), most = weapon.CollimationMoveScaleMax;
  for (const float turn : {weapon.GetFireYawAngleCollimationScale(), weapon.GetFireRotateCollimationScale()})
    if (turn > share) {
      // The larger share brings its own maximum along. Shares of 0.4 for moving and 0.7 for
      // turning give 0.7 of the way to the rotation's maximum.
      share = turn;
      most = weapon.CollimationRotateScaleMax;
    }
  // The wider one counts, not the sum: 2.4 from turning and 2 from firing give 2.4.
  return std::max(wide(most, share), wide(weapon.CollimationFireScaleMax, weapon.GetSkillFireCollimationScale()));
}
