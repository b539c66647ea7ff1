#include "scene/camera/CameraFallow.h"

#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/state/ArenaMatch.h"
#include "core/state/GlobalDatas.h"
#include "core/util/Geometry.h"
#include "engine/physics/query.h"
#include "io/input/Joystick.h"
#include "scene/camera/CameraView.h"
#include "scene/camera/SceneryFade.h"

#include <algorithm>
#include <cmath>

using engine::Lerp;
using engine::Quat;
using engine::Vec3;

namespace {

struct InCharge : RunDatas<InCharge> {
  Ref<CameraFallow> camera;
};

// Metres: least distance to obstacles behind the camera, and to its target. Houses need more, since their roofs
// protrude beyond the walls.
constexpr float kGap = 0.5f, kGapToCover = 1.2f, kNearest = 0.5f;

// How far the camera can be from one point on the way to another without an obstacle in between.
float Room(Vec3 from, Vec3 to) {
  const Vec3 way = Normalize(to - from);
  engine::RayHit hit;
  const bool blocked = engine::Linecast(
      from, to + way * kGapToCover - Vec3{0, 0.5f, 0},
      engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_TERRAIN, GameActor::LAYER_BRIDGE), &hit);
  const float distance = Distance(from, to);
  if (!blocked) return distance;
  const float gap = hit.collider->Node().Layer() == GameActor::LAYER_BUNKER ? kGapToCover : kGap;
  return std::clamp(hit.distance - gap, std::min(kNearest, distance), distance);
}

constexpr Vec3 kToWheels{0, 2.5f, 0};  // metres from the wheels up to the camera's target

// Whether the terrain hides the vehicle from this position.
bool IsHidden(Vec3 wheels, Vec3 eye) { return engine::Linecast(wheels, eye, engine::Layers(GameActor::LAYER_TERRAIN)); }

// Down a steep bank the slope would push the camera into the vehicle's rear. Metres up to where it has room behind it,
// and sees over it.
float RiseOverRear(Vec3 pivot, Vec3 back) {
  constexpr float kRoom = 5.5f, kMost = 3.5f;
  float rise = 0;
  for (; rise < kMost; rise += 0.25f) {
    const Vec3 from = pivot + Vec3{0, rise, 0};
    if (!engine::Linecast(from, from + back * kRoom, engine::Layers(GameActor::LAYER_TERRAIN))) break;
  }
  return rise;
}

constexpr float kBeforeCrest = 0.6f;  // of the wanted distance

// The largest distance from which the hull is visible over a crest behind it, but not less than that.
float DistanceBeforeCrest(Vec3 wheels, Vec3 pivot, Vec3 back, float wanted) {
  if (!IsHidden(wheels, pivot + back * wanted)) return wanted;
  float seen = wanted * kBeforeCrest, unseen = wanted;
  for (int i = 0; i < 5; ++i) {
    const float middle = (seen + unseen) / 2;
    (IsHidden(wheels, pivot + back * middle) ? unseen : seen) = middle;
  }
  return seen;
}

// Obstacles beside the line of sight count too, with less weight. So the camera comes closer gradually, before an
// obstacle gets in between.
constexpr struct {
  float degrees, weight;
} kFeelers[] = {{0, 1}, {-9, 0.6f}, {9, 0.6f}, {-18, 0.25f}, {18, 0.25f}};

}  // namespace

CameraFallow::CameraFallow() {
  InCharge::Ins().camera = this;
  CameraView& view = CameraView::Ins();
  view.bTopViewWatch = false;
  view.EnabledUpdateCamera = true;  // the last battle may have ended during a scripted camera movement
  EndJolts();                       // or right after a hit
}

Ref<CameraFallow> CameraFallow::GetCameraFallow() { return InCharge::Ins().camera; }
bool CameraFallow::IsCameraFreeView() {
  const Ref<CameraFallow> camera = GetCameraFallow();
  return camera && camera->IsFreeView();
}
bool CameraFallow::FreeViewCondition() {
  return ArenaMatch::Ins().MatchMode == EMatchMode::EMatchModeCustom && GlobalDatas::Datas().IsLookBattle;
}

float CameraFallow::OpenHeading(Vec3 point, float metres, float heading) {
  constexpr int kSides = 12;
  constexpr float kBetter = 2;  // metres of additional room that justify a turn
  float best = heading, room = 0;
  for (int i = 0; i < kSides; ++i) {
    const float turn = float(i % 2 ? -(i + 1) / 2 : i / 2) * 360 / kSides;
    const Vec3 back = engine::AngleAxis(heading + turn, engine::kUp) * -engine::kForward;
    if (const float here = Room(point, point + back * metres); here > room + kBetter) {
      best = heading + turn;
      room = here;
    }
  }
  return best;
}

void CameraFallow::Setup(Ref<FollowedVehicle> Vehicle, bool SmoothFallow, VoidFunctionCallback SmoothTargetCallback,
                         float SmoothFallowFinishGate) {
  if (!Vehicle) return;
  if (mVehicle) mVehicle->SetCameraFallow({});
  Vehicle->SetCameraFallow(this);
  Joystick::ResetJoystick(true);
  mVehicle = Vehicle;
  mCamera = GameActor::GetCachedCamera();
  smoothFollow_ = SmoothFallow;
  smoothTargetCallback_ = std::move(SmoothTargetCallback);
  smoothFollowFinishGate_ = std::max(0.1f, SmoothFallowFinishGate);
  mLastPivot.reset();

  const FollowedVehicle::CameraData data = Vehicle->GetCameraData();
  CameraView& view = CameraView::Ins();
  view.bKickoffCamera = view.bTopview = false;
  view.bShowKickOffTexture = true;  // the last battle may have ended in the view from above
  view.bHelicopter = data.Helicopter;
  SetLens(data.CameraFov, false, true);
  mCamera->fov = targetFov_;
  distance_ = data.CameraDistance * GetCameraZoomFactor();
  ClearScrollCameraKickoff();
  LoadShootDistortion();
  UpdateCameraMovement(engine::Time().delta);
  SetupEx(*Vehicle);
}

void CameraFallow::UpdateCamera(float DeltaTime) {
  if (!CameraView::Ins().EnabledUpdateCamera) {
    mLastPivot.reset();
    if (mCamera && mTurn.scripted) mTurn.Step(DeltaTime, mCamera->Node(), *mTurn.scripted);
    return;
  }
  UpdateCameraMovement(DeltaTime);
  UpdateCameraShoot(DeltaTime);
  UpdateCameraShake(DeltaTime);
  if (mCamera) mCamera->fov = Lerp(mCamera->fov, targetFov_, 12.5f * DeltaTime);
}

// ---- CameraFallow: zoom

void CameraFallow::SetZoom(float factor, float offset, bool fixedRate) {
  cameraZoomFactor_ = factor;
  cameraZoomFactorOffset_ = offset;
  fixFrameRate_ = fixedRate;
}

float CameraFallow::GetCameraZoomFactor() const {
  static constexpr float kNear[] = {0.25f, 1, 1}, kFar[] = {0.25f, 1.5f, 1.5f};
  const int index = int(cameraZoomFactor_ + cameraZoomFactorOffset_);
  if (index > 2) return cameraZoomFactor_;
  return GameSetting::IsBattleCameraNear() ? kNear[std::max(index, 0)] : kFar[std::max(index, 0)];
}

// ---- CameraFallow: following the vehicle

// Whoever joins a running battle or returns to it sees the first frame for a while, since the game then catches up.
float CameraFallow::OfStep(float DeltaTime) const {
  constexpr float kAtOnce = 1000;  // s
  return cachedDistance_ == 0 && !smoothFollow_ ? kAtOnce : DeltaTime;
}

void CameraFallow::UpdateCameraMovement(float DeltaTime) {
  if (!CanFollow()) return;
  DeltaTime = OfStep(DeltaTime);
  Place place = FindPlace(DeltaTime);
  engine::Node& eye = mCamera->Node();
  if (EnableAutoRotate()) {
    const Ref<FollowedVehicle> circled = mVehicle;
    mTurn.Step(DeltaTime, eye, place.target);
    if (mVehicle == circled) KeepOutOfWalls(place.target, DeltaTime);  // else the turn's end has led it to another one
    return;
  }
  const bool glides = smoothFollow_, arrived = glides && Glide(place.position, DeltaTime);
  PlaceCamera(place, DeltaTime, glides);
  UpdateCameraCollision(DeltaTime);
  if (arrived) std::exchange(smoothTargetCallback_, {})();
}

// On a circle around the target. Walls that are next on the way count too, with less weight, so that the camera comes
// closer before it reaches them.
void CameraFallow::KeepOutOfWalls(Vec3 target, float DeltaTime) {
  constexpr struct {
    float degrees, weight;
  } kAhead[] = {{0, 1}, {15, 0.8f}, {30, 0.6f}, {45, 0.4f}, {60, 0.2f}};
  engine::Node& eye = mCamera->Node();
  const Vec3 way = eye.Position() - target, back = Normalize(way);
  const float wanted = mVehicle->GetCameraData().CameraDistance * GetCameraZoomFactor();
  float room = wanted;
  for (const auto& [degrees, weight] : kAhead)
    room = std::min(
        room, Lerp(wanted, Room(target, target + engine::AngleAxis(degrees, engine::kUp) * back * wanted), weight));
  const float eased = Lerp(Length(way), room, engine::Clamp01(5 * DeltaTime));
  eye.SetPosition(target + back * std::min(eased, Room(target, target + back * wanted)));
}

// Moves the position closer to the current one, so that the camera arrives there slowly. Returns true at the end.
bool CameraFallow::Glide(Vec3& position, float DeltaTime) {
  const Vec3 end = position;
  position = Lerp(mCamera->Node().Position(), end, 2.5f * DeltaTime);
  smoothFollow_ = GameUtil::DistanceWithoutY(position, end) >= smoothFollowFinishGate_;
  return !smoothFollow_;
}

CameraFallow::Place CameraFallow::FindPlace(float DeltaTime) {
  CameraView& view = CameraView::Ins();
  const FollowedVehicle::CameraData data = mVehicle->GetCameraData();
  const Vec3 pivot = TakeAlong();
  cachedRotateFactor_ = engine::Clamp01(cachedRotateFactor_ + (view.CameraKickoff() ? DeltaTime : -DeltaTime));
  Place place{{}, pivot};
  if (view.bTopview) {
    distance_ = data.CameraDistance;
    place.target = mVehicle->GetCameraAimedTargetPosition();
    place.position = Above(place.target, pivot, data.CameraTopViewAngle, data.CameraTopViewHeight);
  } else {
    const float wanted = data.CameraDistance * GetCameraZoomFactor();
    place.target.y += Rise(pivot, wanted, DeltaTime);
    place.position = Behind(pivot, place.target, wanted, DeltaTime);
  }
  view.CameraPosition = place.position;
  return place;
}

// Moves the camera by the same distance as the vehicle. The functions below smooth only the camera's position relative
// to it, so that uneven frame times can't shake the picture.
Vec3 CameraFallow::TakeAlong() {
  const Vec3 pivot = mVehicle->GetCameraTargetPosition(true);
  engine::Node& eye = mCamera->Node();
  if (mLastPivot) eye.SetPosition(eye.Position() + pivot - *mLastPivot);
  mLastPivot = pivot;
  return CameraView::Ins().CameraTargetPosition = pivot;
}

// On slopes the camera first rises without turning, so that the aim remains. It comes closer only if that isn't enough.
float CameraFallow::Rise(Vec3 pivot, float wanted, float DeltaTime) {
  constexpr float kMost = 2;  // metres; more would move the vehicle to the edge of the picture
  // The same happens when a steep slope behind the vehicle keeps the camera near its rear, some metres from its middle.
  constexpr float kRear = 2;
  const float near = std::max(kRear + 1, kBeforeCrest * wanted);
  const float most = cachedDistance_ > 0 ? kMost * engine::Clamp01((cachedDistance_ - kRear) / (near - kRear)) : kMost;
  float needed = 0;
  const Vec3 back = mVehicle->GetCameraRotation() * -engine::kForward, eye = pivot + back * wanted;
  if (!CameraView::Ins().bKickoffCamera) {
    while (needed < most && IsHidden(pivot - kToWheels, eye + Vec3{0, needed, 0})) needed += 0.25f;
    needed = std::max(std::min(needed, most), RiseOverRear(pivot, back));
  }
  return rise_ = Lerp(rise_, needed, 4 * DeltaTime);
}

Vec3 CameraFallow::Behind(Vec3 vehicle, Vec3 pivot, float wanted, float DeltaTime) {
  // Turns by half of the remaining angle in each frame; by up to all of it in the views for aiming.
  const float left = std::pow(0.5f * (1 - cachedRotateFactor_), DeltaTime * float(GameManager::TARGET_FPS()));
  const Quat rotation = Slerp(mCamera->Node().Rotation(), mVehicle->GetCameraRotation(), 1 - left);
  if (!CameraView::Ins().bKickoffCamera)
    wanted = DistanceBeforeCrest(vehicle - kToWheels, pivot, rotation * -engine::kForward, wanted);
  const float reach = std::max(wanted, distance_);
  float room = reach;
  for (const auto& [degrees, weight] : kFeelers) {
    const Vec3 back = engine::AngleAxis(degrees, engine::kUp) * (rotation * -engine::kForward);
    room = std::min(room, Lerp(reach, Room(pivot, pivot + back * reach), weight));
  }
  distance_ = std::min(room, Lerp(distance_, wanted, fixFrameRate_ ? 0.1665f : 5 * DeltaTime));
  cachedDistance_ = Lerp(cachedDistance_, distance_, 15 * DeltaTime);
  return pivot - rotation * engine::kForward * std::max(cachedDistance_, kNearest);
}

float CameraFallow::EaseInto(float value, float min, float max, float DeltaTime) {
  return Lerp(value, std::clamp(value, min, max), 5 * DeltaTime);
}

// A position high above the target and a little behind it, as seen from `from`.
Vec3 CameraFallow::Above(Vec3 target, Vec3 from, float angle, float height) {
  const Vec3 side = Normalize(Cross(from - target, engine::kUp));
  return target + GameUtil::RotateAroundAxis(engine::kUp, -angle, side) * height;
}

void CameraFallow::PlaceCamera(const Place& place, float DeltaTime, bool flies) {
  const CameraView& view = CameraView::Ins();
  engine::Node& eye = mCamera->Node();
  const bool direct = DeltaTime > 1 || view.CameraKickoff();
  const Vec3 position = direct ? place.position : Lerp(eye.Position(), place.position, 0.85f);
  // Whatever moved the camera, it must not pass through walls.
  const bool high = flies || view.bTopview || view.bTopViewWatch;
  const float room = high ? Distance(place.target, position) : Room(place.target, position);
  eye.SetPosition(place.target + Normalize(position - place.target) * room);
  eye.LookAt(place.target);
}

// From above no tree is in the way.
void CameraFallow::UpdateCameraCollision(float DeltaTime) {
  const CameraView& view = CameraView::Ins();
  if (view.bTopview || view.bTopViewWatch)
    SceneryFade::Ins().Restore(DeltaTime);
  else
    SceneryFade::Ins().Update(DeltaTime);
}

// ---- CameraFallow: views for aiming

void CameraFallow::SetLens(float fov, bool aiming, bool showVehicle) {
  targetFov_ = fov;
  mCamera->near = aiming ? GameActor::CAM_NEAR_KICKOFF_CLIP : GameActor::CAM_NEAR_CLIP;
  const int own = int(engine::Layers(GameActor::LAYER_ACTOR_LOCAL));
  mCamera->mask = showVehicle ? mCamera->mask | own : mCamera->mask & ~own;
  mCamera->fog = !CameraView::Ins().bTopview;
}

void CameraFallow::KickOffCamera(bool KickOff, bool LerpUpdate) {
  if (!mCamera || !mVehicle) return;
  CameraView::Ins().bKickoffCamera = KickOff;
  const FollowedVehicle::CameraData data = mVehicle->GetCameraData();
  SetLens(KickOff ? data.CameraFov / data.CameraKickoffFactor : data.CameraFov, KickOff, !KickOff);
  if (!LerpUpdate) mCamera->fov = targetFov_;
}

void CameraFallow::TopViewCamera(bool TopView, bool ShowTopViewTexture) {
  if (!mCamera || !mVehicle) return;
  CameraView& view = CameraView::Ins();
  view.bTopview = TopView;
  view.bShowKickOffTexture = !TopView || ShowTopViewTexture;
  SetLens(TopView ? GameActor::CAM_TOPVIEW_FOV : mVehicle->GetCameraData().CameraFov, TopView, !view.bKickoffCamera);
  if (TopView) mVehicle->ResetCachedCameraYawAngleTotal();
}

// ---- CameraFallow: automatic turns

bool CameraFallow::SetCameraAutoRotate(float RotateAngle, float Duration, VoidFunctionCallback OnFinishCallback,
                                       bool Loop) {
  return mTurn.Start(RotateAngle, Duration, std::move(OnFinishCallback), Loop);
}

void CameraFallow::SetCustomCameraInfo(const CustomCameraEffectParam& Param) {
  mTurn.Stop();
  if (!mTurn.Start(Param.RotAngle, Param.DurationTime, Param.OnFinishCallback, false, Param.StartDelayTime)) return;
  if (!mCamera) mCamera = GameActor::GetCachedCamera();
  engine::Node& eye = mCamera->Node();
  if (!GameUtil::Vector3Equals(Param.CPos, {})) eye.SetPosition(Param.CPos);
  if (!GameUtil::Vector3Equals(Param.CRot, {})) eye.SetLocalEuler(Param.CRot);
  if (!GameUtil::Vector3Equals(Param.CRotAxisPos, {})) rotateAxisPos_ = Param.CRotAxisPos;
  mTurn.scripted = rotateAxisPos_;
  CameraView::Ins().EnabledUpdateCamera = false;
}
