#include "io/input/CameraInput.h"

#include "base/Clock.h"
#include "core/app/GameManager.h"
#include "core/setting/GameSetting.h"
#include "core/util/SceneUtil.h"
#include "engine/input.h"
#include "engine/ui/touch_router.h"
#include "io/input/Joystick.h"
#include "io/input/JoystickSubsystem.h"
#include "scene/camera/FollowedVehicle.h"
#include "ui/controls/CanvasEventListener.h"

#include <cmath>
#include <vector>

using engine::Touch;
using engine::TouchPhase;
using engine::Vec2;
using engine::Vec3;

namespace {

constexpr float kZoomStep = 8.75f;  // per frame at 30 frames a second
constexpr float kStickSpeed = 7.5f;
constexpr int kWheelSteps = 4;  // zoom steps for a notch of the wheel, like a short pinch

bool IsShowroom(const FollowedVehicle* vehicle) { return vehicle && !vehicle->ArenaVehicle(); }
engine::Input& Input() { return engine::Module<engine::Input>(); }

void ReleaseAimedTarget(FollowedVehicle* vehicle, bool release) {
  if (vehicle) vehicle->ReleaseAimedTarget = release;
}

bool Drives(const FollowedVehicle* vehicle, const Touch& touch) {
  const auto& drives = Joystick::Ins().drives;
  return vehicle && vehicle->ArenaVehicle() && drives && drives(touch);
}

}  // namespace

Vec3 CameraInput::GetVehicleCameraAxis(FollowedVehicle* Vehicle) {
  if (BlockCameraAxis) {  // afterwards a finger that is still down begins at its new place
    if (std::exchange(mCachedTouchID, -1) != -1) ReleaseAimedTarget(Vehicle, false);
    return {};
  }
  bool onControl = false;
  Vec2 delta = FollowStick(Vehicle, FollowFinger(Vehicle, onControl)) + FollowMouse(Vehicle);
  if (IsShowroom(Vehicle)) delta = mCachedRotateFactor = (mCachedRotateFactor + (onControl ? Vec2() : delta)) * 0.5f;
  Vec3 axis{delta.x, delta.y, GetCameraZoomFactor(Vehicle)};
  if (Vehicle && !Vehicle->CanZoomCamera()) axis.z = 0;
  Block(axis);
  return axis;
}

void CameraInput::Block(Vec3& axis) const {
  if ((BlockCameraAxisLeft && axis.x < 0) || (BlockCameraAxisRight && axis.x > 0)) axis.x = 0;
  if ((BlockCameraAxisUp && axis.y > 0) || (BlockCameraAxisDown && axis.y < 0)) axis.y = 0;
  if (BlockCameraAxisZ) axis.z = 0;
}

// In battle, a finger on a button turns the camera too, so that it can fire and aim at once, unless the player uses aim
// assist.
bool CameraInput::IsOnControl(const FollowedVehicle* vehicle, const Touch& touch) const {
  if (!vehicle) return false;
  if (IsShowroom(vehicle)) return !IgnoreIsTouchUI && GameUtil::TouchUI(touch.position);
  return GameSetting::AimedHelper() && CanvasEventListener::IsFingerIDTouch(touch.finger);
}

// A new finger takes over the camera, unless the finger that controls it is earlier in the list.
Vec2 CameraInput::FollowFinger(FollowedVehicle* vehicle, bool& onControl) {
  for (const Touch& touch : Input().Touches()) {
    if (Drives(vehicle, touch)) continue;
    if (touch.phase == TouchPhase::Began || mCachedTouchID == -1) {
      onControl = IsOnControl(vehicle, touch);
      mCachedTouchID = onControl ? -1 : touch.finger;
      mCachedTouchPosition = touch.position;
      mCachedRotateFactor = {};
      if (!onControl) ReleaseAimedTarget(vehicle, true);
    }
    if (touch.finger != mCachedTouchID) continue;
    if (touch.phase >= TouchPhase::Ended) {
      mCachedTouchID = -1;
      ReleaseAimedTarget(vehicle, false);
      return {};
    }
    ReleaseAimedTarget(vehicle, true);
    return touch.position - std::exchange(mCachedTouchPosition, touch.position);
  }
  return {};
}

// Releases the locked target while the player aims with the mouse, including short breaks.
Vec2 CameraInput::FollowMouse(FollowedVehicle* vehicle) {
  constexpr double kRest = 0.3;  // s
  const Vec2 look = Input().Look();
  const bool moved = look.x != 0 || look.y != 0;
  if (moved) mLookTime = Clock::Now();
  if (mLookTime < 0) return {};
  const bool aims = Clock::Now() - mLookTime <= kRest;
  ReleaseAimedTarget(vehicle, aims);
  if (!aims) mLookTime = -1;
  // Vehicles turn their view more slowly up and down, but mouse players expect the same speed.
  constexpr float kUpright = 1.6f;
  return {look.x, look.y * kUpright};
}

Vec2 CameraInput::FollowStick(FollowedVehicle* vehicle, Vec2 delta) const {
  const auto* pad = GameManager::GetSubsystem<JoystickSubsystem>();
  if (!pad || !pad->IsConnected()) return delta;
  const Vec2 stick{Input().Axis("Horizontal_Pad"), Input().Axis("Vertical_Pad")};
  const bool moved = stick.x != 0 || stick.y != 0;
  ReleaseAimedTarget(vehicle, moved);
  // The stick's position is a speed and not a distance, so it is scaled by the frame time.
  return moved ? stick * kStickSpeed * (30 * engine::Time().delta) : delta;
}

// ---- CameraInput: zoom

float CameraInput::GetCameraZoomFactor(const FollowedVehicle* vehicle) {
  int steps = Pinch(vehicle);
  if (steps == 0) steps = TurnWheel();
  return float(steps) * kZoomStep * float(GameManager::TARGET_FPS()) / 30;
}

// 1 when the first two fingers move apart, -1 when they come together. In battle, fingers that drive or press a button
// don't count: otherwise the scope would open and close while the player drives and looks around.
int CameraInput::Pinch(const FollowedVehicle* vehicle) {
  const bool fights = vehicle && vehicle->ArenaVehicle();
  std::vector<Touch> touches;
  for (const Touch& touch : Input().Touches())
    if (!fights || (!Drives(vehicle, touch) && !CanvasEventListener::IsFingerIDTouch(touch.finger)))
      touches.push_back(touch);
  if (touches.size() < 2) return 0;
  const Vec2 way = touches[1].position - touches[0].position, before = way - (touches[1].delta - touches[0].delta);
  const float wider = Length(way) - Length(before);
  if (std::abs(wider) < 0.01f) return 0;
  return wider > 0 ? 1 : -1;
}

int CameraInput::TurnWheel() {
  const float turned = Input().Wheel();
  if (turned * mWheelSteps < 0) mWheelSteps = 0;  // changes of direction take effect at once
  if (!engine::Module<engine::TouchRouter>().IsOver(0)) mWheelSteps += turned * kWheelSteps;
  if (std::abs(mWheelSteps) < 1) return 0;
  const int step = mWheelSteps > 0 ? 1 : -1;
  mWheelSteps -= float(step);
  return step;
}
