#pragma once

#include "base/Callback.h"
#include "engine/render/camera.h"
#include "scene/camera/CameraTurn.h"
#include "scene/camera/FollowedVehicle.h"

#include <cstdint>
#include <optional>

enum class EWatchViewMode : std::int32_t { None, FallowView, TopView, FreeView, MoveCam };

// Moves the scene's main camera behind one vehicle, out of hills and houses, and fades the trees between them.
//
//   camera.Setup(vehicle);          // whenever it should follow another one
//   camera.UpdateCamera(seconds);   // last in the vehicle's frame step
//
// CameraView stores what the camera shows, and from which view, for other code.
class CameraFallow : public Tracked {
public:
  CameraFallow();
  static Ref<CameraFallow> GetCameraFallow();  // the one in charge
  static bool IsCameraFreeView();              // it flies freely and follows nothing
  static bool FreeViewCondition();             // only spectators of custom rooms may do that
  // The heading nearest to this one in which the camera has this distance behind a point, or most of it.
  static float OpenHeading(engine::Vec3 point, float metres, float heading);

  // With `SmoothFallow` it glides over; the callback comes once, when it is as near as the gate, in metres.
  void Setup(Ref<FollowedVehicle> Vehicle, bool SmoothFallow = false, VoidFunctionCallback SmoothTargetCallback = {},
             float SmoothFallowFinishGate = 0);
  virtual void UpdateCamera(float DeltaTime);
  void ResetCameraFallow() { UpdateCamera(1000); }  // moves to its place at once

  // ---- distance: the vehicle's own, times a factor
  float GetCameraZoomFactor() const;
  bool IsCameraZoomTriggerCameraKickoff() const { return GetCameraZoomFactor() < 0.3f; }  // so near: the scope view
  void ClearScrollCameraKickoff() { cameraZoomFactor_ = 1; }
  void ProcessorGuideStartCameraZoomFactor() { SetZoom(1.1f, 2.1f, true); }
  void ProcessorPveStartCameraZoomFactor() { SetZoom(3.2f, 7, true); }
  void ResetStartBeforeCameraZoomFactor() { SetZoom(1, kZoomOffset, false); }
  // Zooms in (above 0) or out: beyond the nearest distance the player looks through the scope.
  virtual void UpdateCameraZoomFactor(float Delta) {
    if (Delta != 0) cameraZoomFactor_ = Delta > 0 ? 0 : 1;
  }

  // ---- views for aiming
  virtual void KickOffCamera(bool KickOff, bool LerpUpdate);  // through the scope; LerpUpdate: it zooms in and out
  virtual void TopViewCamera(bool TopView, bool ShowTopViewTexture);  // above the place that the guns aim at

  // ---- turns around what it looks at, and moves of a script
  // False, with the callback called at once, when there is nothing to turn. The callback must not leave the battle,
  // which destroys this camera: use a timer for that.
  bool SetCameraAutoRotate(float RotateAngle, float Duration, VoidFunctionCallback OnFinishCallback, bool Loop);
  void ResetAutoRotateState() { mTurn.Stop(); }
  bool EnableAutoRotate() const { return mTurn.Running() && !mTurn.scripted; }

  struct CustomCameraEffectParam {                             // what is zero stays as it is
    engine::Vec3 CPos = {}, CRot = {};                         // where the camera jumps to; degrees
    engine::Vec3 CRotAxisPos = {};                             // the point that it then circles
    float RotAngle = 0, DurationTime = 0, StartDelayTime = 0;  // degrees, seconds
    VoidFunctionCallback OnFinishCallback = {};
  };
  // The camera stops following its target, also after the move, until CameraView::EnabledUpdateCamera is set.
  void SetCustomCameraInfo(const CustomCameraEffectParam& Param);

  // ---- jolts of the main camera, whatever it follows (CameraJolts.cpp): metres, which die down by 0.1 a second
  static void EnableShootEffect(engine::Vec3 ShootWPos, float ShootDistortion, float ShootValue, float DelayTime);
  static void EnableShakeEffect(float ShakeValue, float DelayTime);

  // ---- what spectators can do: see WatchCameraFallow
  enum class Direction : std::int32_t { Forward, Back, Left, Right };
  virtual EWatchViewMode GetWatchViewMode() const { return EWatchViewMode::None; }
  virtual void SetWatchViewMode(EWatchViewMode /*ViewMode*/) {}
  virtual void TopViewWatchCamera(bool /*TopViewWatch*/) {}
  virtual bool IsFreeView() const { return false; }
  virtual void ResetFreeView() {}
  virtual void OnKeyDown(Ref<engine::Node> /*Button*/, Direction) {}
  virtual void OnKeyUp(Ref<engine::Node> /*Button*/, Direction) {}

  // ---- Nothing in the game calls what follows.
  const Ref<FollowedVehicle>& GetTargetVehicle() const { return mVehicle; }

protected:
  struct Place {
    engine::Vec3 position, target;  // the camera's desired position, and its target
  };

  virtual void SetupEx(FollowedVehicle& /*Vehicle*/) {}
  virtual void UpdateCameraMovement(float DeltaTime);
  virtual void UpdateCameraCollision(float DeltaTime);

  bool CanFollow() const { return mVehicle && mCamera && mVehicle->IsReadyForCamera(); }
  float OfStep(float DeltaTime) const;  // the first step takes the camera to its place at once
  Place FindPlace(float DeltaTime);     // for this frame, behind the vehicle or above its aim
  engine::Vec3 TakeAlong();             // the point to look at, which takes the camera along
  static engine::Vec3 Above(engine::Vec3 target, engine::Vec3 from, float angle, float height);
  void PlaceCamera(const Place& place, float DeltaTime, bool flies = false);  // flies: over walls in between
  static float EaseInto(float value, float min, float max, float DeltaTime);  // beyond its limits it comes back slowly

  Ref<FollowedVehicle> mVehicle;
  Ref<engine::Camera> mCamera;
  std::optional<engine::Vec3> mLastPivot;  // none: the camera has been elsewhere since
  CameraTurn mTurn;

private:
  static constexpr float kZoomOffset = 0.51f;
  void SetZoom(float factor, float offset, bool fixedRate);
  void SetLens(float fov, bool aiming, bool showVehicle);
  float Rise(engine::Vec3 pivot, float wanted, float DeltaTime);
  engine::Vec3 Behind(engine::Vec3 vehicle, engine::Vec3 pivot, float wanted, float DeltaTime);
  void KeepOutOfWalls(engine::Vec3 target, float DeltaTime);
  bool Glide(engine::Vec3& position, float DeltaTime);
  static void LoadShootDistortion();
  static void EndJolts();
  void UpdateCameraShoot(float DeltaTime);
  void UpdateCameraShake(float DeltaTime);

  float distance_ = 13;       // desired and permitted distance in metres
  float cachedDistance_ = 0;  // the present distance; 0 until it has followed a vehicle
  float rise_ = 0;            // metres above the usual place
  float targetFov_ = 50;
  float cachedRotateFactor_ = 0;  // 0 … 1: rises in the aiming views, where the camera turns faster
  float cameraZoomFactor_ = 1, cameraZoomFactorOffset_ = kZoomOffset;
  bool fixFrameRate_ = false;  // the distance changes by the frame, not by the second
  bool smoothFollow_ = false;
  float smoothFollowFinishGate_ = 0.1f;
  VoidFunctionCallback smoothTargetCallback_;
  engine::Vec3 rotateAxisPos_;  // of the last scripted move
};
