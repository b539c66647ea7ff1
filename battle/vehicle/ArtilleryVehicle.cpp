/*
 * Aims a gun at a place on the ground, given by a heading and a distance. The distance is the
 * state that the rest shares: the local player's camera input sets it, or for other vehicles the
 * position of their target, and its share of the gun's range decides the gun's elevation, the
 * camera's pitch and the spread of shots. After each update the same values are drawn as lines on
 * the ground, for the local player only.
 */
#include "battle/vehicle/ArtilleryVehicle.h"

#include "battle/vehicle/aiming/ArtilleryCollimation.h"
#include "battle/weapons/ShellArc.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "battle/weapons/skills/AimedArea.h"
#include "core/setting/GameSetting.h"
#include "core/util/EffectRandom.h"
#include "core/util/Ground.h"
#include "scene/camera/CameraView.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

using engine::Vec3;
using GameUtil::Get2DDir;

void ArtilleryVehicle::DestoryVechicle() {
  HideLines();
  RaziVehicle::DestoryVechicle();
}

// ---- firing distance

float ArtilleryVehicle::GetArtilleryDistanceFactor() const {
  // The added 0.1 prevents a division by zero for a range of 0 and keeps the factor just below 1
  // at full range: 400 m of 400 m gives 0.9998.
  return ActivedWeapon ? mCurArtilleryTargetDistance / (ActivedWeapon->GetFireDistanceMax() + 0.1f) : 0;
}

void ArtilleryVehicle::SetCurArtilleryTargetDistance(float Distance) {
  constexpr float kNear = -15, kFar = 5;  // degrees; the camera of players who watch this vehicle
  RaziVehicle::SetCurArtilleryTargetDistance(Distance);
  // Halfway through the range this gives -5 degrees. The local player's camera has other limits
  // and is set in UpdateCameraRotateInput.
  if (!IsLocalVehicle()) SetCameraFollowYawAngle(engine::Lerp(kNear, kFar, GetArtilleryDistanceFactor()));
}

// The gun's range doesn't limit the view, but players who watch this vehicle mustn't turn it upside down.
void ArtilleryVehicle::SetCameraFollowYawAngle(float angle) {
  constexpr float kLowest = -60, kHighest = 20;  // degrees
  // The angle is brought to the signed range before it is clamped: 350 becomes -10 and stays,
  // whereas clamping it directly would give 20.
  PointCamera(mCameraAngle, engine::Clamp(GameUtil::Signed180(angle), kLowest, kHighest));
}

void ArtilleryVehicle::UpdateCameraRotateInput(float DeltaTime) {
  constexpr float kStep = 0.25f, kFromAbove = 0.05f;  // metres per unit of input
  constexpr float kNear = -2.5f, kFar = 10;           // degrees of the camera
  constexpr float kFirst = 0.25f, kNearest = 10;      // initial distance as a share of the range; metres
  RaziVehicle::UpdateCameraRotateInput(DeltaTime);
  if (!IsLocalVehicle() || !IsCameraFocused() || !ActivedWeapon) return;
  // `most` is never below `least`, which std::clamp requires. A minimum range of 30 m gives 30.1,
  // and one of 0 gives 10.
  const float least = std::max(kNearest, ActivedWeapon->FireDistanceMin + 0.1f),
              most = std::max(least, ActivedWeapon->GetFireDistanceMax());
  // While an ability is aimed, its range applies. Afterwards the gun aims as far as before.
  const bool aimedAbility = std::exchange(mAimsAbility, CanceledSkillTriggered);
  // The distance is saved on the frame when aiming an ability begins and put back on the frame
  // when it ends. Both must happen before `now` is read below.
  if (!aimedAbility && mAimsAbility) mGunDistance = mCurArtilleryTargetDistance;
  if (aimedAbility && !mAimsAbility) mCurArtilleryTargetDistance = mGunDistance;
  // A distance of 0 means that nothing has been aimed at yet. With limits of 10 and 410 m the
  // first target is then 110 m away.
  const float now = mCurArtilleryTargetDistance > 0 ? mCurArtilleryTargetDistance : engine::Lerp(least, most, kFirst);
  const float step = CameraView::Ins().CameraKickoff() ? kFromAbove : kStep;
  SetCurArtilleryTargetDistance(std::clamp(now + mCachedCamAxisDelta.y * step, least, most));
  // The setter above leaves the local player's camera alone, so it is tilted here: 3.75 degrees at
  // half the range.
  SetCameraFollowYawAngle(engine::Lerp(kNear, kFar, GetArtilleryDistanceFactor()));
}

// ---- gun

void ArtilleryVehicle::UpdateCameraToFireRotate() {
  // The guns of other vehicles are turned by UpdateAimedTarget.
  if (!IsLocalVehicle() || !CanFireRotate) return;
  SetFireAngle(mCameraAngle);
  Elevate();
}

// The farther the target, the higher the gun points.
void ArtilleryVehicle::Elevate() {
  constexpr float kNear = -15, kFar = 75;  // degrees above the hull
  // The hull's own tilt is added, since the limits are relative to it. At half the range the gun
  // stands 30 degrees above the hull, so 40 in all if the hull is tilted up by 10.
  SetFireYawAngle(GameUtil::Signed180(GetVehicleBodyYawAngle()) +
                  engine::Lerp(kNear, kFar, GetArtilleryDistanceFactor()));
}

// Players aim at places. Computer opponents aim at the position of their target.
void ArtilleryVehicle::UpdateAimedTarget(float, bool) {
  const Ref<VehicleBase>& target = GetAimedTarget();
  if (IsLocalVehicle() || !target || !ActivedWeapon) return;
  const Vec3 way = target->GetPosition() - GetPosition();
  // The base class's setter is called on purpose: the override would also tilt the camera of a
  // vehicle that isn't the local one. A target 600 m away with a range of 400 m is aimed at 400 m.
  // Elevate reads this distance, so it has to come last.
  RaziVehicle::SetCurArtilleryTargetDistance(
      std::min(GameUtil::DistanceWithoutY(way), ActivedWeapon->GetFireDistanceMax()));
  SetFireAngle(GameUtil::GetVectorAngle(way));
  Elevate();
}

// Only the heading counts, since the camera doesn't rise with the gun.
bool ArtilleryVehicle::IsFireDirectionAlignmentCameraDirection() const {
  constexpr float kAligned = 2.5f;  // degrees
  return !IsLocalVehicle() || !GameSetting::AimedToFire() ||
         engine::Angle(GetFireDirection(), Get2DDir(GetCameraDirection())) < kAligned;
}

Vec3 ArtilleryVehicle::GetArtilleryVehicleFireTargetPosition() const {
  return GetCameraTargetPosition(false) + Get2DDir(GetFireDirection()) * mCurArtilleryTargetDistance;
}
Vec3 ArtilleryVehicle::GetArtilleryVehicleCameraTargetPosition() const {
  return GetCameraTargetPosition(false) + Get2DDir(GetCameraDirection()) * mCurArtilleryTargetDistance;
}

// Shots scatter over an ellipse along the line of fire.
Vec3 ArtilleryVehicle::GetAimedFireTargetPosition(bool WithRandom) {
  // The base class is asked for the exact point, so that scatter is added only once, below.
  Vec3 at = RaziVehicle::GetAimedFireTargetPosition(false);
  if (WithRandom && ActivedWeapon) {
    const ::StdVehicle* row = Data().StdVehicle();
    const float ratio = row ? row->radius_of_circle : 0.5f, accuracy = row ? row->accuracy_ratio : 1;
    // The share is spread evenly over the radius, not over the area, so shots gather near the
    // centre: half of them land within half the radius, a quarter of the area.
    const float angle = std::floor(EffectRandom::Between(0, 360)), share = EffectRandom::Between(0, 1);
    const float precision = std::min(ActivedWeapon->CollimationPrecision, 1.f);
    // The row's accuracy counts fully at no distance and fades out towards full range. With a fire
    // radius of 20 m, share 0.5, accuracy 0.6, precision 1 and half the range, the result is 0.5 *
    // 20 * 0.8 = 8 m.
    const float radius = share * GetVehicleCollimation().GetFireRadiusDistance() *
                         engine::Lerp(accuracy * precision, precision, GetArtilleryDistanceFactor());
    const Vec3 along = Get2DDir(GetCameraDirection()), across = Cross(engine::kUp, along);
    // For a radius of 8 m and a ratio of 0.5, an angle of 0 moves the shot 4 m along the line of
    // fire, and 90 moves it 8 m sideways.
    at += (across * trig::SinDegrees(angle) + along * (ratio * trig::CosDegrees(angle))) * radius;
  }
  // The offset is level, so the point has to be put back on the terrain.
  return GameUtil::GetTerrainPos(at, 0, false);
}

std::unique_ptr<VehicleCollimation> ArtilleryVehicle::CreateVehicleCollimation() {
  return std::make_unique<ArtilleryCollimation>(*this);
}

FollowedVehicle::CameraData ArtilleryVehicle::GetCameraData() const {
  CameraData data = RaziVehicle::GetCameraData();
  // Vehicles whose row has no height for the top view keep the values of the base class.
  if (const ::StdVehicle* row = Data().StdVehicle(); row && row->topview_height > 0) {
    data.CameraTopViewAngle = row->topview_angle;
    data.CameraTopViewHeight = row->topview_height;
  }
  return data;
}

// ---- lines on the ground

// Whether the player aims an ability whose area has its own outline.
static bool AimsArea(VehicleBase& vehicle) {
  return std::ranges::any_of(vehicle.SkillManager().Skills(), [](const auto& skill) {
    return skill->IsActived() && dynamic_cast<const AimedArea*>(skill.get());
  });
}

void ArtilleryVehicle::Update(float DeltaTime) {
  RaziVehicle::Update(DeltaTime);
  // UpdateArtilleryTargetPos uses ActivedWeapon without a check and relies on this condition. When
  // any part of it fails, the lines disappear in the same update.
  if (mAims && IsLocalVehicle() && IsCameraFocused() && ActivedWeapon && !IsDie())
    UpdateArtilleryTargetPos();
  else
    HideLines();
}

void ArtilleryVehicle::UpdateArtilleryTargetPos() {
  constexpr int kSegments = 24;
  constexpr engine::Color kFree{0.35f, 0.95f, 0.4f, 0.8f}, kBlocked{1, 0.25f, 0.2f, 0.9f};
  const VehicleCollimation& aim = GetVehicleCollimation();
  const bool above = CameraView::Ins().bTopview;
  const Vec3 way = Get2DDir(GetCameraDirection()), from = GetCameraTargetPosition(false);
  // Without scatter, as otherwise the outline would jump about from frame to frame.
  const Vec3 at = GetAimedFireTargetPosition(false);
  const engine::Color color = aim.IsBlockedByBunkers ? kBlocked : kFree;
  const float scatter = aim.GetFireRadiusDistance();
  const ::StdVehicle* row = Data().StdVehicle();
  mArea.SetSide(true);
  // An ability's own outline replaces this one. From above, the ellipse shows where shots may
  // scatter, with the same ratio and default as in GetAimedFireTargetPosition, so change both
  // together. Otherwise a circle shows the damage radius.
  if (AimsArea(*this))
    mArea.Hide();
  else if (above)
    mArea.Ellipse(at, way, scatter * (row ? row->radius_of_circle : 0.5f), scatter);
  else
    mArea.Ellipse(at, way, ActivedWeapon->WeaponDamageRadius, ActivedWeapon->WeaponDamageRadius);
  for (GroundLine* line : {&mReach, &mLook, &mWay, &mArc}) line->SetColor(color);
  // The camera's line and the gun's line are drawn separately, so the player sees how far the
  // turret still has to turn.
  if (above) {
    mReach.HalfRing(from, way, mCurArtilleryTargetDistance);
    mLook.Straight(from, from + way * mCurArtilleryTargetDistance);
    mWay.Straight(from, at);
    return mArc.Hide();
  }
  // They may still be visible from the last frame if the player has just left the view from above.
  for (GroundLine* line : {&mReach, &mLook, &mWay}) line->Hide();
  std::array<Vec3, kSegments + 1> points;
  // 24 segments need 25 points, so the loop includes its limit: 0 is the muzzle, 12 is halfway and
  // 24 the target.
  for (int i = 0; i <= kSegments; ++i)
    points[std::size_t(i)] =
        GetBezierPosition(ActivedWeapon->GetMainWeaponFirePos(), at, GetFireYawDirection(), float(i) / kSegments);
  mArc.Arc(points);
}

void ArtilleryVehicle::HideLines() {
  for (GroundLine* line : {&mArea, &mReach, &mLook, &mWay, &mArc}) line->Hide();
}
