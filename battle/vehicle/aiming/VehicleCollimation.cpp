/*
 * Works out each frame what the gun and the camera of the focused vehicle point at, and for the
 * player's own living vehicle keeps the lock on an enemy. The update traces the gun's line, then
 * the camera's, and tries the aim assist only if the camera's trace gave no object. The steps
 * share mFireHitTarget and mCameraAimedTarget, so their order matters: the first must be set
 * before the circle's radius is computed, and the second before the assist shifts it. Results go
 * back to the vehicle through its setters. A marker node follows the aim point and hangs on the
 * locked enemy, so that it moves along.
 */
#include "battle/vehicle/aiming/VehicleCollimation.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/race/VehicleRace.h"
#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "engine/math/trig.h"
#include "engine/physics/query.h"
#include "engine/render/camera.h"
#include "scene/BattleRoot.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraView.h"

#include <cmath>

using engine::Layers, engine::Linecast, engine::Node, engine::RayHit, engine::Vec3;
using A = GameActor;

namespace {

constexpr auto kHit = Layers(A::LAYER_BUNKER, A::LAYER_ACTOR, A::LAYER_TERRAIN, A::LAYER_BORDER, A::LAYER_BUNKER_BROKEN,
                             A::LAYER_BUNKER_BROKEN_BUFF);
constexpr auto kBoxes = Layers(A::LAYER_BOX);
// hides targets from the stronger aim assist of the tutorial
constexpr auto kPulls = Layers(A::LAYER_BUNKER, A::LAYER_TERRAIN);
// Hides targets from the usual aim assist.
constexpr auto kLeads = kPulls | Layers(A::LAYER_BUNKER_BROKEN, A::LAYER_BUNKER_BROKEN_BUFF);

}  // namespace

// The marker is created only on demand, so there may be none. It hangs in the scene, under the
// battle root or another vehicle, and has to be removed explicitly.
VehicleCollimation::~VehicleCollimation() {
  if (mFireAimedTargetDump) engine::DestroyNow(mFireAimedTargetDump);
}

// ---- marker of the aim point

const Ref<Node>& VehicleCollimation::GetFireAimedTargetDump() {
  if (!mFireAimedTargetDump) mFireAimedTargetDump = Node::New("_CollimationTarget_", BattleRoot());
  return mFireAimedTargetDump;
}
void VehicleCollimation::UpdateFireAimedTargetPosition(Vec3 Pos) { GetFireAimedTargetDump()->SetPosition(Pos); }
void VehicleCollimation::SetFireAimedTargetParent(const Ref<Node>& Parent) {
  // No parent means the battle root. The comparison avoids attaching the marker again in each
  // frame while the parent stays the same.
  const Ref<Node> parent = Parent ? Parent : BattleRoot();
  if (GetFireAimedTargetDump()->Parent() != parent) mFireAimedTargetDump->SetParent(parent);
}

// ---- range

float VehicleCollimation::GetFireDistanceMax() const {
  // An item being aimed takes precedence over the gun. With neither, a tiny range above zero
  // remains.
  if (const BattlePropSkillBase* item = AimedItem(Vehicle)) return item->GetBulletMaxDistance();
  return Vehicle.ActivedWeapon ? Vehicle.ActivedWeapon->GetFireDistanceMax() : 0.1f;
}

// Guns hit the boxes that hang over a race's road. Items fly through them.
std::uint32_t VehicleCollimation::CameraTargetLayer() const { return AimedItem(Vehicle) ? kHit : kHit | kBoxes; }

// On a miss, Pos becomes the camera's own position, so callers must check the result before using
// it as a target.
bool VehicleCollimation::GetScreenAimedWorldPosition(std::uint32_t layers, Vec3& Pos) {
  constexpr float kFar = 10000;
  const Ref<engine::Camera> camera = GameActor::GetCachedCamera();
  const Vec3 from = camera->Node().Position();
  RayHit hit;
  const bool found = engine::Raycast(from, camera->Node().Forward(), kFar, layers, &hit);
  Pos = found ? hit.point : from;
  return found;
}

// Puts the aim point straight ahead without tracing, so it may lie behind walls. The next update
// replaces it.
void VehicleCollimation::ResetCollimation() {
  constexpr float kAhead = 500;
  const Vec3 at = Vehicle.GetCameraTargetPosition(true) + Vehicle.GetCameraDirection() * kAhead;
  Vehicle.SetCameraAimedTargetPosition(at);
  UpdateFireAimedTargetPosition(at);
}

// ---- update in each frame

void VehicleCollimation::UpdateVehicleCollimation(float DeltaTime) {
  // AimGun and CircleRadius dereference the active weapon unchecked and rely on this test.
  if (!Vehicle.ActivedWeapon || !Vehicle.IsCameraFocused()) return;
  if (!Vehicle.EnabledCollimationUpdate) return Release();
  const Vec3 start = Vehicle.GetCameraTargetPosition(true);
  AimGun(start);
  Ref<Node> target = AimCamera(start);
  GameUtil::CheckIsNaN(mCameraAimedTarget);
  // The node that the assist returns is treated like an object under the crosshair, so LockTarget
  // handles both cases in the same way. Helicopters come here even when the camera's line meets a
  // vehicle.
  if (!target) target = Assist(start, Vehicle.GetCameraDirection(), DeltaTime);
  mFireRadiusDistance = CircleRadius();
  if (Vehicle.IsLocalVehicle() && !Vehicle.IsDie()) return LockTarget(target);
  Vehicle.SetCameraAimedTargetInGrass(nullptr);
  MarkAimPoint();
  Vehicle.SetAimedFireTargetPosition(mFireHitTarget);
  Vehicle.SetCameraAimedTargetPosition(mCameraAimedTarget);
}

// Drops outline, lock and marker together. If the marker kept its parent, it would go on moving
// with the old target.
void VehicleCollimation::Release() {
  Vehicle.SetCameraAimedTargetInGrass(nullptr);
  Vehicle.ClearAimedTarget();
  SetFireAimedTargetParent({});
}

// The position is set after the change of parent, so that the change can't shift it.
void VehicleCollimation::MarkAimPoint() {
  SetFireAimedTargetParent({});
  UpdateFireAimedTargetPosition(mCameraAimedTarget);
}

// Finds where the gun points, which enemy is there, and what a shell from the muzzle would hit first.
void VehicleCollimation::AimGun(Vec3 start) {
  const std::uint32_t layers = CameraTargetLayer();
  const float range = GetFireDistanceMax() + 1;
  Vec3 way = Vehicle.GetFireYawDirection();
  if (Vehicle.IsHelicopter() && Vehicle.GetVehicleVisual()) way = Vehicle.GetVehicleVisual()->GetVehicleFireDirection();
  Vehicle.SetTurretFireAimedTarget(nullptr);
  // Without a hit, the end of the line stays the target: a range of 300 gives a point 301 metres
  // ahead.
  mFireHitTarget = start + way * range;
  RayHit hit;
  if (Linecast(start, mFireHitTarget, layers, &hit)) {
    mFireHitTarget = hit.point;
    const Ref<Node> object = &hit.collider->Node();
    const Ref<VehicleBase> enemy =
        object->Layer() == A::LAYER_ACTOR ? Battlefield::GetVehicleByCollisionGameObject(object) : nullptr;
    // The target was cleared above, so a frame without a visible, living enemy on the line leaves
    // none.
    if (enemy && !enemy->HideInGrassViewFlag && !enemy->IsTeam(Vehicle) && !enemy->IsDie() &&
        enemy->GetVehicleView() == View_InView)
      Vehicle.SetTurretFireAimedTarget(enemy);
  }
  IsBlockedByBunkers = IsHitPositionBlockedFromCamera = false;
  // The first line began at the camera's target position, not at the muzzle, so cover close to the
  // gun may stop the shell earlier. With a wall 5 metres from the muzzle and the gun's point at
  // 80, the real target becomes the point on the wall.
  const bool blocked = Linecast(Vehicle.ActivedWeapon->GetMainWeaponFirePos(), mFireHitTarget, layers, &hit);
  const Ref<Node> met = blocked ? Ref<Node>(&hit.collider->Node()) : nullptr;
  const Ref<VehicleBase> other =
      met && met->Layer() == A::LAYER_ACTOR ? Battlefield::GetVehicleByCollisionGameObject(met) : nullptr;
  const bool enemy = other && !other->IsTeam(Vehicle) && !other->IsDie();  // then nothing is in the way
  mRealFireTargetPosition = blocked && !enemy ? hit.point : mFireHitTarget;
}

// Finds what the camera looks at. Returns the object if it belongs to a vehicle.
Ref<Node> VehicleCollimation::AimCamera(Vec3 start) {
  constexpr float kHelped = 10000;
  constexpr int kContact = 3;  // frames in which the aim point settles at the target's height
  const float range = Vehicle.HelperCollimationAimed ? kHelped : GetFireDistanceMax() + 1;
  mCameraAimedTarget = start + Vehicle.GetCameraDirection() * range;
  RayHit hit;
  const bool found = Linecast(start, mCameraAimedTarget, CameraTargetLayer(), &hit);
  const Ref<Node> object = found ? Ref<Node>(&hit.collider->Node()) : nullptr;
  if (found) mCameraAimedTarget = hit.point;
  Vehicle.AimedTargetLayer = found ? object->Layer() : 0;
  // The reset lets the aim point settle afresh at the next contact with a vehicle.
  if (!found || object->Layer() != A::LAYER_ACTOR || Vehicle.IsHelicopter()) {
    mFirstAimedFlag = 0;
    return {};
  }
  const Ref<VehicleBase> enemy = Battlefield::GetVehicleByCollisionGameObject(object);
  // The counter is compared before it grows, so after a reset the block runs at 0, 1, 2 and 3.
  // Each time the height moves a third of the way: from 0 to 1 if the middle is at 3.
  if (mFirstAimedFlag <= kContact) {
    ++mFirstAimedFlag;
    if (enemy && !Vehicle.ReleaseAimedTarget) {
      mCameraAimedTarget.y = engine::Lerp(mCameraAimedTarget.y, MiddleOf(*enemy).y, 0.333f);
      PointAt(mCameraAimedTarget);
    }
  }
  // Tells the tutorial's assist that the crosshair has reached a vehicle, so it stops pulling
  // until it finds no target or the target is hidden.
  mCachedAutoTargetFlag = true;
  return object;
}

void VehicleCollimation::PointAt(Vec3 at) {
  UpdateFireAimedTargetPosition(at);
  Vehicle.SetCameraAimedTargetPosition(at);
}

// Radius of the circle in which the shell lands: the largest spread that recent movement, rotation or shots have
// caused.
float VehicleCollimation::CircleRadius() const {
  // The largest share picks its own maximum as well. With shares of 0.2 for movement, 0.6 for
  // rotation and 0.4 for shots, the rotation's maximum is used, even if another maximum is larger.
  // On a tie the earlier one stays.
  const VehicleWeaponGroup& weapon = *Vehicle.ActivedWeapon;
  float share = weapon.GetMoveCollimationScale(), most = weapon.CollimationMoveScaleMax;
  if (weapon.GetFireRotateCollimationScale() > share) {
    share = weapon.GetFireRotateCollimationScale();
    most = weapon.CollimationRotateScaleMax;
  }
  if (weapon.GetSkillFireCollimationScale() > share) {
    share = weapon.GetSkillFireCollimationScale();
    most = weapon.CollimationFireScaleMax;
  }
  const float factor = CameraView::Ins().CameraKickoff() ? weapon.CollimationCamKickoffFactor : 1;
  const float angle = factor * engine::Lerp(weapon.CollimationScaleMin, most, share);
  const float distance = Length(mFireHitTarget - GameActor::GetCachedCamera()->Node().Position());
  // Distance times the tangent of the angle: 100 metres at 1 degree give about 1.75 metres.
  return distance * trig::SinDegrees(angle) / trig::CosDegrees(angle);
}

// For the player's own vehicle: locks the enemy under the crosshair, follows it, and releases it.
void VehicleCollimation::LockTarget(const Ref<Node>& object) {
  const bool drags = Vehicle.ReleaseAimedTarget;
  if (drags || !Vehicle.GetCameraAimedTarget()) MarkAimPoint();
  const Ref<VehicleBase> target =
      object && object->Layer() == A::LAYER_ACTOR ? Battlefield::GetVehicleByCollisionGameObject(object) : nullptr;
  const Ref<VehicleBase> aimed = Vehicle.GetAimedTarget();
  // Another vehicle that crosses the crosshair doesn't take over an existing lock: this block is
  // skipped, and the return below leaves the lock as it is.
  if (target && (!aimed || target == aimed)) {
    if (target != aimed) PointAt(mCameraAimedTarget);
    // The order of the tests matters: a lost target is released even in grass, while a hidden one
    // is only outlined, whatever its distance, and its lock isn't touched.
    const bool lost = !target->IsRenderable(true) || !GameActor::IsPointVisible(target->GetPosition(), false) ||
                      target->IsTeam(Vehicle) || target->IsDie() || target->GetVehicleView() != View_InView;
    if (lost)
      Release();
    else if (target->HideInGrassViewFlag)
      Vehicle.SetCameraAimedTargetInGrass(target);
    else if (Length(target->GetPosition() - Vehicle.GetPosition()) >= GetFireDistanceMax())
      Release();
    else
      Follow(target, drags);
  }
  if (!target) Vehicle.SetCameraAimedTargetInGrass(nullptr);
  Vehicle.SetCameraAimedTargetPosition(mCameraAimedTarget);
  Vehicle.SetAimedFireTargetPosition(mFireHitTarget);
  if (object && !drags) return;

  // Reached with nothing under the crosshair or while the player drags the view away. In the
  // second case the camera's target is kept if there is an object, and only the lock ends.
  SetFireAimedTargetParent({});
  Vehicle.SetAimedTarget(nullptr);
  Vehicle.SetAimedTargetDump(nullptr);
  if (!object) Vehicle.SetCameraAimedTarget(nullptr);
  const bool takes = drags || (!object && Vehicle.AimedTargetInsideAimedDistance);
  if (takes || !GameActor::IsPointVisible(Vehicle.GetCameraAimedPosition(), false)) PointAt(mCameraAimedTarget);
}

// While the player drags, the enemy still counts as under the crosshair, but it isn't locked and
// the marker stays off it.
void VehicleCollimation::Follow(const Ref<VehicleBase>& target, bool drags) {
  Vehicle.SetCameraAimedTarget(target);
  // Outlines it at night, and no longer once it has left the grass.
  Vehicle.SetCameraAimedTargetInGrass(NightfVisionSetter::IsNightfVisionScene() ? target : nullptr);
  Vehicle.SetAimedTarget(drags ? nullptr : target);
  Vehicle.SetAimedTargetDump(drags ? nullptr : GetFireAimedTargetDump());
  const VehicleVisual* visual = target->GetVehicleVisual();
  SetFireAimedTargetParent(drags || !visual ? nullptr : visual->GetGameObject());
}

// ---- aim assist

Ref<VehicleBase> VehicleCollimation::GetCollimationRadiusTargetVehicle(Vec3 StartPos, Vec3 Dir) const {
  constexpr float kTooSmall = 1.25f;
  if (!GameSetting::AimedHelper() || !Vehicle.IsLocalVehicle() || Vehicle.IsDie() || Vehicle.ReleaseAimedTarget)
    return {};
  // Keeps the current target without comparing distances, so the assist doesn't jump between
  // neighbouring enemies.
  if (Vehicle.GetCameraAimedTarget()) return Vehicle.GetCameraAimedTarget();
  Ref<VehicleBase> nearest;
  for (VehicleBase* other : Battlefield::Now()->GetVehicles()) {
    const float radius = other->GetAutoAimedCollimationRadius(), distance = other->GetVehicleCameraDistance();
    if (other == &Vehicle || radius <= kTooSmall || other->IsTeam(Vehicle) || other->IsDie() ||
        !other->IsRenderable(true) || other->HideInGrassViewFlag ||
        !GameActor::IsPointVisible(other->GetPosition(), false))
      continue;
    const float angle = engine::Angle(Dir, MiddleOf(*other) - StartPos);
    // Sine times distance is how far the enemy lies beside the line of sight: 2 degrees at 100
    // metres are about 3.5 metres, which a radius of 4 accepts and one of 3 doesn't. Among those
    // accepted the nearest to the camera wins, not the one closest to the crosshair.
    if (trig::SinDegrees(angle) * distance < radius && (!nearest || distance < nearest->GetVehicleCameraDistance()))
      nearest = other;
  }
  return nearest;
}

// Moves the aim point to an enemy near the crosshair.
Ref<Node> VehicleCollimation::Assist(Vec3 start, Vec3 way, float DeltaTime) {
  const Ref<VehicleBase> target = GetCollimationRadiusTargetVehicle(start, way);
  const bool pulls = Vehicle.HelperCollimationAimed, drags = Vehicle.ReleaseAimedTarget;
  const Vec3 middle = target ? MiddleOf(*target) : Vec3();
  if (!target || Linecast(start, middle, pulls ? kPulls : kLeads)) {
    if (pulls) mCachedAutoTargetFlag = false;
    return {};
  }
  if (pulls) {
    // Keeps the direction and takes over the target's distance, because the helped camera line may
    // end 10000 metres away.
    mCameraAimedTarget = start + Normalize(mCameraAimedTarget - start) * Length(middle - start);
    if (!drags && !mCachedAutoTargetFlag) {
      // At 30 frames a second this covers a sixth of the remaining way per frame. The clamp
      // prevents overshooting in frames longer than 0.2 seconds.
      mCameraAimedTarget = Lerp(mCameraAimedTarget, middle, engine::Clamp01(DeltaTime * 5));
      Vehicle.SetAimedTargetDump(GetFireAimedTargetDump());
      PointAt(mCameraAimedTarget);
    }
  } else {
    // First to the target's distance, then to its height.
    const float along = Dot(middle - start, way);
    // The projection puts the point on the line of sight beside the target. If it isn't positive,
    // the plain distance keeps the point in front.
    mCameraAimedTarget = start + way * (along > 0 ? along : Length(middle - start));
    // Only the height is drawn to the target; turning sideways is left to the player.
    if (!drags) mCameraAimedTarget.y = engine::Lerp(mCameraAimedTarget.y, middle.y, engine::Clamp01(DeltaTime * 10));
    Vehicle.SetAimedTargetDump(GetFireAimedTargetDump());
    PointAt(mCameraAimedTarget);
  }
  // LockTarget finds the vehicle again through this node. Without a collision object it acts as if
  // nothing were aimed at.
  const auto objects = target->GetCollisionGameObject();
  return objects.empty() ? nullptr : objects.front();
}
