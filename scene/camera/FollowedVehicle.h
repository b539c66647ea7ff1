#pragma once

#include "scene/GameActor.h"

class CameraFallow;

// What cameras ask of the vehicle that they follow. Its own frame step turns it by the player's input and moves the
// camera last: `GetCameraFallow()->UpdateCamera(DeltaTime)`.
class FollowedVehicle : public GameActor {
public:
  struct CameraData {
    float CameraDistance = 13;                                 // metres
    float CameraFov = CAM_FOV;                                 // degrees
    float CameraKickoffFactor = 4;                             // zoom factor of the scope
    float CameraTopViewAngle = 30, CameraTopViewHeight = 200;  // degrees, metres
    bool Helicopter = false;
    float DepotCameraDistance = 9.5f, DepotCameraOffsetHeight = 1.2f;  // in the lobby; metres
  };
  virtual CameraData GetCameraData() const { return {}; }
  virtual bool IsReadyForCamera() const { return false; }  // its models are loaded

  // The point that the camera looks at and turns around: above the vehicle, or, with `IncludeCamState`, through the
  // scope, as high as its guns.
  virtual engine::Vec3 GetCameraTargetPosition(bool /*IncludeCamState*/) const { return {}; }
  virtual engine::Quat GetCameraRotation() const { return {}; }             // as the player's input requests
  virtual float GetCameraFollowAngle() const { return 0; }                  // its heading, degrees
  virtual engine::Vec3 GetCameraAimedTargetPosition() const { return {}; }  // where the guns aim
  virtual engine::Vec3 GetCachedCamAixsDelta() const { return {}; }         // this frame's input: yaw, pitch, zoom
  virtual void ResetCachedCameraYawAngleTotal() {}                          // aims as far as it can shoot

  // ---- the player's hand on the camera (io/input/CameraInput.h)
  virtual bool ArenaVehicle() const { return true; }   // fights; false in the showroom
  virtual bool CanZoomCamera() const { return true; }  // the player of an artillery looks from above instead
  // The player turns the camera: no target is selected automatically.
  bool ReleaseAimedTarget = false;

  // The camera that follows it; null if it follows another one.
  const Ref<CameraFallow>& GetCameraFallow() const { return mCameraFallow; }
  virtual void SetCameraFallow(Ref<CameraFallow> CamFallow) { mCameraFallow = CamFallow; }

private:
  Ref<CameraFallow> mCameraFallow;
};
