/*
 * Moves a spectator's camera, with `UpdateCameraMovement` choosing one path per step: the base
 * class during automatic rotation, `LookAtVehicle` while following or looking from above,
 * `MoveCam` or `FreeView` while flying. Following also prepares the flight: it stores the camera's
 * direction and, once, the height limits, so a flight starts where the last followed picture was.
 * Buttons and keys only store a request in `move_`, which `FreeView` turns into motion. Both
 * flying paths report their place to `CameraView` through `LookAround`.
 */
#include "scene/camera/WatchCameraFallow.h"

#include "core/util/Geometry.h"
#include "engine/physics/query.h"
#include "engine/ui/widget.h"
#include "io/input/InputSubsystem.h"
#include "scene/EnvorimentSetter.h"
#include "scene/camera/CameraView.h"
#include "scene/camera/SceneryFade.h"

#include <algorithm>

using engine::Lerp;
using engine::Vec2;
using engine::Vec3;

namespace {

constexpr float kLowest = 50, kHighest = 200, kSteepest = 20, kFlattest = 70;  // view from above: metres, degrees
constexpr float kMostPitch = 60;                                               // degrees, for the free view
constexpr float kEase = 5;                                                     // per second
constexpr float kStep = 5;                                                     // metres that a button moves the camera
constexpr float kPlaces = 1;  // s; longer steps only place the camera, and would multiply the player's input
// Degrees for each unit that a finger or the mouse moves, at any frame rate.
constexpr float kTurn = 10 / 30.f, kTilt = 2 / 30.f;
constexpr float kOverMap = 80, kOverGround = 0.5f;  // metres above the ground

// The ray starts at `at` and reaches 500 m down. Ground at height 12 gives 92; if nothing is hit,
// the point is returned unchanged.
Vec3 CheckTerrainPos(Vec3 at) {
  engine::RayHit hit;
  const bool ground =
      engine::Raycast(at, -engine::kUp, 500,
                      engine::Layers(GameActor::LAYER_BUNKER, GameActor::LAYER_TERRAIN, GameActor::LAYER_BRIDGE), &hit);
  return ground ? hit.point + engine::kUp * kOverMap : at;
}

// Without a vehicle in front of it, the camera's own place decides what is visible and how finely.
void LookAround(Vec3 at) {
  // With both points equal the line of sight has no length, so there is nothing for `SceneryFade`
  // to probe; flying steps call its `Restore` instead.
  CameraView& view = CameraView::Ins();
  view.CameraPosition = view.CameraTargetPosition = at;
}

}  // namespace

WatchCameraFallow::WatchCameraFallow(TFunctionCallback<bool> onActWatchViewChangeCallback_)
    : onActWatchViewChangeCallback_(std::move(onActWatchViewChangeCallback_)) {}

// A request during the view from above is dropped, not postponed.
void WatchCameraFallow::KickOffCamera(bool KickOff, bool LerpUpdate) {
  if (!CameraView::Ins().bTopViewWatch) CameraFallow::KickOffCamera(KickOff, LerpUpdate);
}
void WatchCameraFallow::TopViewCamera(bool TopView, bool ShowTopViewTexture) {
  if (!CameraView::Ins().bTopViewWatch) CameraFallow::TopViewCamera(TopView, ShowTopViewTexture);
}

// The keys are bound whatever the view is, because `OnKey` decides whether a press counts. They
// pass no button, so nothing lights up. Each lambda holds its own copy of `dir`.
void WatchCameraFallow::SetupEx(FollowedVehicle&) {
  constexpr std::pair<int, Direction> kKeys[] = {
      {'w', Direction::Forward}, {'s', Direction::Back}, {'a', Direction::Left}, {'d', Direction::Right}};
  for (const auto& [key, dir] : kKeys)
    InputSubsystem::RegisteKeycodeFunc(key, {*this, [this, dir = dir](Ref<engine::Node>) { OnKeyDown({}, dir); }},
                                       {*this, [this, dir = dir](Ref<engine::Node>) { OnKeyUp({}, dir); }});
}

void WatchCameraFallow::UpdateCameraMovement(float DeltaTime) {
  if (!CanFollow()) return;
  // Comes before the test for flight, so automatic rotation wins over a chosen flying mode.
  if (EnableAutoRotate()) return CameraFallow::UpdateCameraMovement(DeltaTime);  // as players see it
  if (!Flies()) return LookAtVehicle(DeltaTime);
  // Forgotten during flight, so that following doesn't resume with a pivot from before it.
  mLastPivot.reset();
  if (DeltaTime > kPlaces) return;  // the watched vehicle respawns, which a flying camera ignores
  // Trees that were faded while following would otherwise stay transparent during the flight.
  SceneryFade::Ins().Restore(DeltaTime);
  if (watchViewMode_ == EWatchViewMode::MoveCam)
    MoveCam(DeltaTime);
  else
    FreeView(DeltaTime);
}

// ---- WatchCameraFallow: following a vehicle

void WatchCameraFallow::TopViewWatchCamera(bool TopViewWatch) {
  // Set before the callback and before `LookAtVehicle`, which reads it to choose the view. The
  // camera is then placed at once instead of in the next step.
  CameraView::Ins().bTopViewWatch = TopViewWatch;
  onActWatchViewChangeCallback_(TopViewWatch);
  if (CanFollow()) LookAtVehicle(engine::Time().delta);
}

void WatchCameraFallow::LookAtVehicle(float DeltaTime) {
  const bool above = CameraView::Ins().bTopViewWatch;
  // `AboveVehicle` gets the unchanged step, since it compares it with `kPlaces` itself.
  if (!above) DeltaTime = OfStep(DeltaTime);
  PlaceCamera(above ? AboveVehicle(DeltaTime) : FindPlace(DeltaTime), DeltaTime);
  UpdateCameraCollision(DeltaTime);

  // The free view will start in this direction.
  const engine::Node& eye = mCamera->Node();
  const Vec3 euler = eye.Euler();
  // Read after `PlaceCamera`, so it is the direction just shown. A pitch of 350 becomes -10, and
  // 75 is cut to 60. Wanted and present direction are equal, so the free view doesn't drift when
  // it starts.
  cachedMoveDelta_ = {std::clamp(euler.x > 180 ? euler.x - 360 : euler.x, -kMostPitch, kMostPitch), euler.y};
  cachedEuler_ = cachedMoveDelta_;
  if (yLimit_) return;
  const float height = eye.Position().y - (mVehicle->GetCameraData().Helicopter ? 20 : 0);
  // Set only once, by the first look. A camera at height 30 gives 25 to 80, or 5 to 60 if it
  // follows a helicopter, whose 20 m are taken off first.
  yLimit_ = {height - 5, height + 50};
}

CameraFallow::Place WatchCameraFallow::AboveVehicle(float DeltaTime) {
  // A step over a second ignores the input. The zoom is a rate and is multiplied by the time; the
  // tilt is a distance moved in this frame and isn't.
  const Vec3 input = DeltaTime > kPlaces ? Vec3() : mVehicle->GetCachedCamAixsDelta();
  curTopViewHeight_ = EaseInto(curTopViewHeight_ - 20 * input.z * DeltaTime, kLowest, kHighest, DeltaTime);
  curTopViewAngle_ = EaseInto(curTopViewAngle_ + kTilt * input.y, kSteepest, kFlattest, DeltaTime);
  const Vec3 pivot = TakeAlong(), target = pivot - engine::kUp;
  // A point behind the vehicle's heading, so the view turns with the vehicle and not with the
  // player's input.
  const Vec3 behind = pivot - GameUtil::GetAngleVector(mVehicle->GetCameraFollowAngle());
  const Vec3 position = Above(target, behind, curTopViewAngle_, curTopViewHeight_);
  CameraView::Ins().CameraPosition = position;
  return {position, target};
}

// ---- WatchCameraFallow: free flight

void WatchCameraFallow::OnKey(const Ref<engine::Node>& button, Direction dir, bool down) {
  // A release always counts: the camera may have left this view while the key was down.
  if (down && (CameraView::Ins().bTopViewWatch || !IsFreeView())) return;
  const bool ahead = dir == Direction::Forward || dir == Direction::Back;
  // Opposite directions share an axis of `move_`, 5 or -5, and the latest event replaces its
  // value.
  const float way = dir == Direction::Forward || dir == Direction::Right ? kStep : -kStep;
  (ahead ? move_.y : move_.x) = down ? way : 0;
  if (const auto light = button ? button->Get<engine::Widget>() : nullptr) light->color = {1, 1, 1, down ? 1.0f : 0};
}

void WatchCameraFallow::FreeView(float DeltaTime) {
  if (!IsFreeView()) return;
  const Vec3 input = mVehicle->GetCachedCamAixsDelta();
  // 30 units of input turn the camera by 10 degrees. The heading isn't wrapped at 360, so easing
  // never takes the long way round.
  cachedMoveDelta_.x = std::clamp(cachedMoveDelta_.x - kTurn * input.y, -kMostPitch, kMostPitch);
  cachedMoveDelta_.y += kTurn * input.x;
  // Limited to 1, so a long step reaches the wanted direction without overshooting. It scales the
  // movement too: 0.02 s gives 0.1, hence 0.5 m of a 5 m request, about 25 m/s.
  const float ease = engine::Clamp01(kEase * DeltaTime);
  cachedEuler_ = cachedEuler_ + (cachedMoveDelta_ - cachedEuler_) * ease;

  engine::Node& eye = mCamera->Node();
  eye.SetRotation(engine::FromEuler({cachedEuler_.x, cachedEuler_.y, 0}));
  const Vec3 position = eye.Position(), back = KeepInMap(position);
  // Outside the limits the buttons are ignored until the camera is back. That way is 1 m instead
  // of 5, so it returns more slowly than it flies.
  const Vec3 move = back == Vec3{} ? eye.Forward() * move_.y + eye.Right() * move_.x : back;
  Vec3 next = position + move * ease;
  float ground = next.y;
  // Only raises the camera; where no height is found, `next` stays as it is.
  if (GameActor::SampleTerrainHeight(next, ground, kOverGround, false, false)) next.y = std::max(next.y, ground);
  eye.SetPosition(next);
  LookAround(next);
}

// The direction back into the map, a metre long; zero inside the map.
Vec3 WatchCameraFallow::KeepInMap(Vec3 position) const {
  // One direction at a time, height first: beyond a corner the camera returns along x, then along
  // z. Before the first look at a vehicle no height limit applies.
  const Vec3 min = EnvorimentSetter::GetMapMin(), max = EnvorimentSetter::GetMapMax();
  if (yLimit_ && position.y < yLimit_->x) return engine::kUp;
  if (yLimit_ && position.y > yLimit_->y) return -engine::kUp;
  if (position.x > max.x) return -engine::kRight;
  if (position.x < min.x) return engine::kRight;
  if (position.z > max.z) return -engine::kForward;
  if (position.z < min.z) return engine::kForward;
  return {};
}

void WatchCameraFallow::MoveCam(float DeltaTime) {
  const Vec3 at = EnvorimentSetter::GetNormlizedWorldPos(CameraView::Ins().CamTargetLocPos / 256);
  const Vec3 target = CheckTerrainPos({at.x, 100, at.z});
  engine::Node& eye = mCamera->Node();
  eye.SetPosition(Lerp(eye.Position(), target, kEase * DeltaTime));
  // Reports the destination, not the present place, so what is visible there is decided before the
  // camera arrives.
  LookAround(target);
  // The free view may follow from here, and a lower limit would push the camera down at once.
  if (yLimit_) yLimit_->y = target.y;
}
