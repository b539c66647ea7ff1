#pragma once

#include "core/state/RunDatas.h"
#include "engine/math/types.h"

class FollowedVehicle;

namespace engine {
struct Touch;
}

// How the player turns and zooms the camera: with the captured mouse, with one finger at a time, which is neither the
// one that drives nor one on a button, with two fingers, and with the mouse wheel.
class CameraInput : public RunDatas<CameraInput> {
public:
  // Set by screens that cover the view and by the guide, which reset them afterwards.
  bool BlockCameraAxis = false;  // the camera doesn't turn
  bool BlockCameraAxisLeft = false, BlockCameraAxisRight = false, BlockCameraAxisUp = false,
       BlockCameraAxisDown = false;
  bool BlockCameraAxisZ = false;  // no zoom
  bool IgnoreIsTouchUI = false;   // in the showroom, fingers on a screen's widgets turn it too

  // What was done to the camera of this vehicle since the last frame: x to the right and y upwards in pixels, z a step
  // nearer. To be asked once a frame.
  engine::Vec3 GetVehicleCameraAxis(FollowedVehicle* Vehicle);
  void EndZoom() { mWheelSteps = 0; }  // what is left of the wheel's turn

private:
  bool IsOnControl(const FollowedVehicle* vehicle, const engine::Touch& touch) const;
  engine::Vec2 FollowFinger(FollowedVehicle* vehicle, bool& onControl);
  engine::Vec2 FollowMouse(FollowedVehicle* vehicle);
  engine::Vec2 FollowStick(FollowedVehicle* vehicle, engine::Vec2 delta) const;
  void Block(engine::Vec3& axis) const;
  float GetCameraZoomFactor(const FollowedVehicle* vehicle);
  static int Pinch(const FollowedVehicle* vehicle);
  int TurnWheel();

  int mCachedTouchID = -1;            // the finger that turns the camera
  engine::Vec2 mCachedTouchPosition;  // where it was
  engine::Vec2 mCachedRotateFactor;   // the showroom's camera comes to rest slowly
  double mLookTime = -1;              // when the mouse was moved last; less than 0: it is long ago
  float mWheelSteps = 0;              // still to come; negative ones lead away
};
