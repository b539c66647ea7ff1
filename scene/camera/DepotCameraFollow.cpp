/*
 * Keeps the lobby's camera on an orbit around the vehicle's place. Each frame, UpdateCamera reads
 * the camera's pose as pitch, yaw and distance, changes them by the player's input or by a flight,
 * and writes the pose back. The pose itself is thus the state, and a change between circling and
 * flying starts from wherever the camera is. The wanted distance and the first pose are shared by
 * the cameras of all vehicles, and ResetCamaraParam does nothing until an update has stored that
 * pose.
 */
#include "scene/camera/DepotCameraFollow.h"

#include "core/setting/GameSetting.h"
#include "core/util/Geometry.h"
#include "core/util/SceneUtil.h"
#include "engine/render/renderer.h"
#include "engine/render/screen.h"
#include "io/input/CameraInput.h"
#include "io/input/Joystick.h"
#include "scene/camera/CameraView.h"

#include <algorithm>
#include <cmath>
#include <utility>

using engine::Lerp;
using engine::Vec2;
using engine::Vec3;

namespace {

constexpr float kNearest = 0.75f, kFarthest = 1.35f;  // times the vehicle's own distance
constexpr float kLowest = 1, kHighest = 60;           // degrees
constexpr float kSteepest = 35;      // degrees, for flights; otherwise parts in the middle would be seen from above
constexpr float kEase = 5;           // per second
constexpr float kStepsPerFrame = 3;  // all speeds were tuned with three steps per frame
// For a finger that moves 900 pixels a second: degrees a second, and degrees by which the camera rises or sinks.
constexpr float kTurnSpeed = 200, kTiltSpeed = 10;

struct AllCameras : RunDatas<AllCameras> {
  float mCameraDistance = -1;
  std::optional<engine::Pose> mCacheCameraOriginal;  // the camera's first position in this scene
};

// A place that the scene already has keeps its position; the given one, relative to the parent, is
// only for a new node. Both get the default layer.
Ref<engine::Node> FindOrAdd(const Ref<engine::Node>& parent, const char* name, Vec3 position) {
  Ref<engine::Node> place = parent ? GameActor::GetChildGameObject(parent, name) : engine::Find(name);
  if (!place) {
    place = engine::Node::New(name, parent);
    place->SetLocalPosition(position);
  }
  GameUtil::SetLayer(place, GameActor::LAYER_DEFAULT);
  return place;
}

}  // namespace

DepotCameraFollow::DepotCameraFollow(FollowedVehicle& Vehicle) {
  mVehicle = &Vehicle;
  mCamera = GameActor::GetCachedCamera();
  Joystick::ResetJoystick(true);
  mTargetPos = FindOrAdd({}, "CamTarget", {-0.022f, -0.05f, -2.982f});
  mBulletPos = FindOrAdd(mTargetPos, "BulletPos", {2.71f, 0, 4.48f});
  // The distance is shared, so creating a camera for one vehicle also changes it for the others.
  SetCameraDistance(Vehicle.GetCameraData().DepotCameraDistance);
  CameraView& view = CameraView::Ins();
  view.bKickoffCamera = view.bTopview = false;
  view.CameraTargetPosition = mCamera->Node().Position();
}

Ref<DepotCameraFollow> DepotCameraFollow::Of(const FollowedVehicle* Vehicle) {
  return Vehicle ? dynamic_cast<DepotCameraFollow*>(Vehicle->GetCameraFallow().get()) : nullptr;
}

float DepotCameraFollow::GetCameraDistanceFactor() { return AllCameras::Ins().mCameraDistance; }
void DepotCameraFollow::SetCameraDistance(float distance) { AllCameras::Ins().mCameraDistance = distance; }

// ---- DepotCameraFollow: position in the scene

Vec3 DepotCameraFollow::Pivot() const {
  return mTargetPos->Position() + engine::kUp * mVehicle->GetCameraData().DepotCameraOffsetHeight;
}

DepotCameraFollow::Orbit DepotCameraFollow::Orbit::Of(Vec3 eye, Vec3 around) {
  const Vec3 euler = ToEuler(engine::LookRotation(around - eye));
  // A pitch of 350 degrees has to count as -10, or the clamp in Circle would take a slightly low
  // camera for a very steep one.
  return {GameUtil::Signed180(euler.x), euler.y, Distance(eye, around)};
}
Vec3 DepotCameraFollow::Orbit::Place(Vec3 around) const {
  // The reverse of Of: from the point, it goes back against the viewing direction.
  return around - engine::FromEuler({pitch, yaw, 0}) * engine::kForward * distance;
}

void DepotCameraFollow::ResetCamaraParam() {
  const auto& first = AllCameras::Ins().mCacheCameraOriginal;
  if (!first || !mCamera || !mVehicle || !mTargetPos) return;
  // Only the direction comes from the first position; the distance is replaced by the one wanted
  // now.
  Orbit orbit = Orbit::Of(first->position, Pivot());
  orbit.distance = GetCameraDistanceFactor() * NarrowScreenFactor();  // else it would glide there
  mCamera->Node().SetPosition(orbit.Place(Pivot()));
  mCamera->Node().LookAt(Pivot());
}
void DepotCameraFollow::EndFlights() {
  // Both causes of a flight are cleared before the reset, or the next update would fly off again.
  // Without a flight since the last call, the camera stays where the player turned it.
  CancelAimTarget();
  RestDepotCamera();
  if (std::exchange(mFlew, false)) ResetCamaraParam();
}
void DepotCameraFollow::ClearCameraCacheParam() { AllCameras::Ins().mCacheCameraOriginal.reset(); }

// ---- DepotCameraFollow: each frame

void DepotCameraFollow::UpdateCamera(float) {
  // This time runs three times as fast as the clock. At 60 frames a second it is 0.05, so kEase
  // closes a quarter of the gap in each frame.
  const float DeltaTime = kStepsPerFrame * engine::Time().smoothDelta;
  if (!GameActor::IsOnDepotStage() || !mCamera || !mVehicle || !mTargetPos || DeltaTime <= 0) return;
  engine::Node& eye = mCamera->Node();
  const Vec3 pivot = Pivot();
  const bool circles = !OpenTurnFlag && !mAimedTargetObj;
  // Read even if it isn't used, so that old input doesn't turn the camera afterwards.
  const Vec3 input = CameraInput::Ins().GetVehicleCameraAxis(mVehicle.get());
  // Drops the swing left from the last drag, so that it doesn't go on after the flight or the
  // automatic turn.
  if (!circles || EnableAutoRotate()) mCachedMoveDetal = {};
  // Comes before the pose is read into the orbit, or the write below would undo the turn. It gets
  // the plain frame time, so its duration is in real seconds.
  if (circles) mTurn.Step(engine::Time().smoothDelta, eye, pivot);

  Orbit orbit = Orbit::Of(eye.Position(), pivot);
  mFlew |= !circles;
  if (circles)
    Circle(orbit, input, DeltaTime);
  else
    Fly(orbit, OpenTurnFlag ? Flight{{6.5f, 2.3f, -10}, 0.4f, 1.2f, 0, 2} : mAimed, pivot, DeltaTime);
  eye.SetPosition(orbit.Place(pivot));
  eye.LookAt(pivot);

  CameraView::Ins().CameraTargetPosition = eye.Position();
  auto& first = AllCameras::Ins().mCacheCameraOriginal;
  // Kept once, after the first update's move; ClearCameraCacheParam lets the next update keep a
  // new one.
  if (!first) first = {eye.Position(), eye.Rotation()};
}

// ---- DepotCameraFollow: circling around the vehicle

void DepotCameraFollow::Circle(Orbit& orbit, Vec3 input, float DeltaTime) {
  using enum CameraRotateLockType;
  const float own = mVehicle->GetCameraData().DepotCameraDistance;
  float& distance = AllCameras::Ins().mCameraDistance;
  if (!EnableAutoRotate()) {
    Turn(input, DeltaTime);
    // With an own distance of 10 m, pinching ranges from 7.5 to 13.5 m; beyond that, EaseInto
    // brings it back gradually.
    distance = EaseInto(distance - input.z * DeltaTime, kNearest * own, kFarthest * own, DeltaTime);
    // These locks override the pinch and hold the farthest distance.
    if (mRotateLockType == VerticalOrZoom || mRotateLockType == Zoom) distance = kFarthest * own;

    const bool level = mRotateLockType == Vertical || mRotateLockType == VerticalOrZoom;
    // Without a drag the goal is the present pitch, so the camera stays at its height. A level
    // lock ends at 1 degree and not 0, because of the clamp below.
    const float pitch = level ? 0 : orbit.pitch - mCachedMoveDetal.y * kTiltSpeed;
    orbit.pitch = Lerp(orbit.pitch, std::clamp(pitch, kLowest, kHighest), kEase * DeltaTime);
    orbit.yaw = mRotateLockType == Horizontal ? GameUtil::LerpAngle(orbit.yaw, 0, kEase * DeltaTime)
                                              : orbit.yaw + mCachedMoveDetal.x * kTurnSpeed * DeltaTime;
  }
  // Also runs during an automatic turn, so a newly set distance is still reached then.
  orbit.distance = Lerp(orbit.distance, distance * NarrowScreenFactor(), kEase * DeltaTime);
}

// On narrow screens, the columns at the sides would cover the ends of the vehicle.
float DepotCameraFollow::NarrowScreenFactor() {
  constexpr float kNarrow = 1.5f, kFurther = 1.15f;
  return engine::Module<engine::Screen>().Aspect() < kNarrow ? kFurther : 1;
}

// The camera gradually reaches the finger's speed, and slows down twice as fast.
void DepotCameraFollow::Turn(Vec3 input, float DeltaTime) {
  const bool zooms = std::abs(input.z) > 0.01f;
  // The divisor is the pixels that a finger at 900 pixels a second covers in this frame, in real
  // time: 15 at 60 frames a second. A drag of 15 pixels then gives 1 at a factor of 1, whatever
  // the frame rate.
  const float speed = Lerp(0.5f, 1.5f, GameSetting::CamRotateSpeed()) / (900 * DeltaTime / kStepsPerFrame);
  const Vec2 drag = zooms ? Vec2{} : Vec2{input.x, input.y} * speed;
  const float take = Length(drag) < 0.01f ? 2 : 1;
  // At 60 frames a second this closes 5% of the gap per frame, or 10% once the finger rests. The
  // clamp keeps a long frame from overshooting.
  mCachedMoveDetal = mCachedMoveDetal + (drag - mCachedMoveDetal) * engine::Clamp01(take * DeltaTime);
}

// ---- DepotCameraFollow: flights to parts of the vehicle

void DepotCameraFollow::AimTargetObject(const Ref<engine::Node>& Obj, EVehicleEquipmentType EquipType, float Angle) {
  mAimedTargetObj = Obj;
  if (!Obj) return;
  const auto has = [&Obj](const char* part) { return Obj->name.find(part) != std::string::npos; };
  if (has("lucky")) {  // mascots appear and disappear there
    mAimed = {Obj->Position(), 0.7f, 0.7f, Angle};
    return;
  }
  const bool flag = has("flag_p"), picture = flag || has("decal");
  const bool ammunition = EquipType == EVehicleEquipmentType::Equipment_Bullet;  // it is beside the vehicle
  // Ammunition skips the search even if it has a mesh, and so takes the fixed place below.
  const auto renderer = ammunition ? nullptr : Obj->GetBelow<engine::MeshRenderer>();
  // A picture without a mesh has no place to look at, so the aim set above is taken back.
  if (!renderer && picture) return CancelAimTarget();
  if (!renderer) {
    mAimed = {{-5.5f, 1, -1.4f}, 0.2f, 1.1f, Angle};
    return;
  }
  // Measured once, when the part is chosen: the flight doesn't follow a part that moves later.
  const Vec3 middle = renderer->WorldBounds().Center();
  if (picture)
    mAimed = flag ? Flight{middle, 1, 0.8f} : Flight{middle, 0.6f, 0.6f};
  else {
    using enum EVehicleEquipmentType;  // a barrel would reach beyond the picture
    const bool large =
        EquipType == Equipment_ArmorBack || EquipType == Equipment_MainCannon || EquipType == Equipment_Artillery;
    // With an own distance of 10 m, large parts are seen from 10 m and others from 6.5 m.
    mAimed = {middle, 0.8f, large ? 1 : 0.65f, Angle};
  }
}

void DepotCameraFollow::SetFarDepotCamera() {
  OpenTurnFlag = true;
  // The flight doesn't use this distance, as it has its own factor; Circle glides to it when the
  // flight is over.
  SetCameraDistance(1.08f * mVehicle->GetCameraData().DepotCameraDistance);
}

void DepotCameraFollow::Fly(Orbit& orbit, const Flight& flight, Vec3 pivot, float DeltaTime) const {
  Vec3 way = flight.target - pivot;
  // The height is replaced before normalizing, so parts farther out are seen less steeply: 2 m out
  // with 0.8 above gives about 22 degrees.
  way.y = flight.above;
  way = engine::AngleAxis(flight.angle, engine::kUp) * Normalize(way);
  Vec3 place = pivot + way * (flight.distance * mVehicle->GetCameraData().DepotCameraDistance);
  // Keeps the camera low for low parts: a target 0.5 m high allows 2.5 m at most.
  place.y = std::min(place.y, 5 * flight.target.y);
  const Orbit end = Orbit::Of(place, pivot);
  const float turn = flight.speed * DeltaTime;
  // Pitch and yaw follow the flight's speed, while the distance always uses kEase. At speed 1 and
  // 60 frames a second, the angles close 5% of their gap per frame and the distance 25%.
  orbit.pitch = Lerp(orbit.pitch, std::min(end.pitch, kSteepest), turn);
  orbit.yaw = GameUtil::LerpAngle(orbit.yaw, end.yaw, turn);
  orbit.distance = Lerp(orbit.distance, end.distance, kEase * DeltaTime);
}
