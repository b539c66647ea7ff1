#pragma once

#include "scene/camera/CameraFallow.h"
#include "tables/enums.h"

#include <cstdint>
#include <optional>

enum class CameraRotateLockType : std::int32_t { None, Horizontal, Vertical, VerticalOrZoom, Zoom };

// The camera of the lobby. It circles the vehicle's place as the player drags and pinches; screens let it fly to a part
// of the vehicle, or far away from it.
//
// Each vehicle of the lobby creates one when its model is loaded, and updates it as its follow camera. They all move
// the one main camera and share its distance.
class DepotCameraFollow final : public CameraFallow {
public:
  explicit DepotCameraFollow(FollowedVehicle& Vehicle);
  static Ref<DepotCameraFollow> Of(const FollowedVehicle* Vehicle);  // null if it has no such camera

  // Places of the scene, made when it has none.
  const Ref<engine::Node>& GetTargetHelperPos() const { return mTargetPos; }  // "CamTarget": the vehicle's place
  const Ref<engine::Node>& GetBulletTargetPos() const { return mBulletPos; }  // "BulletPos": shows its ammunition

  static float GetCameraDistanceFactor();  // metres
  static void SetCameraDistance(float distance);
  void SetCameraMoveLockType(CameraRotateLockType tempType) { mRotateLockType = tempType; }

  // Looks at a part of the vehicle until another one is chosen, none is, or the part goes. The angle leads around the
  // vehicle, away from the part's own side.
  void AimTargetObject(const Ref<engine::Node>& Obj, EVehicleEquipmentType EquipType, float Angle);
  void CancelAimTarget() { mAimedTargetObj = nullptr; }

  void SetFarDepotCamera();
  void RestDepotCamera() { OpenTurnFlag = false; }  // circles again from where it is
  bool OpenTurnFlag = false;                        // it is, or flies, far away

  void ResetCamaraParam();              // to its first position in this scene
  void EndFlights();                    // the same, if it has moved: for leaving a screen that showed parts
  static void ClearCameraCacheParam();  // the scene changes

  void UpdateCamera(float DeltaTime) override;  // in the lobby's stage alone, and always by the smoothed frame time

private:
  struct Orbit {  // the camera's place around a point: degrees, metres
    float pitch, yaw, distance;
    static Orbit Of(engine::Vec3 eye, engine::Vec3 around);
    engine::Vec3 Place(engine::Vec3 around) const;
  };
  struct Flight {
    engine::Vec3 target;  // what to look at, from outside
    float above;          // how steeply, against its distance from the vehicle's middle
    float distance;       // times the vehicle's own
    float angle = 0;
    float speed = 1;
  };
  engine::Vec3 Pivot() const;
  static float NarrowScreenFactor();
  void Circle(Orbit& orbit, engine::Vec3 input, float DeltaTime);
  void Turn(engine::Vec3 input, float DeltaTime);
  void Fly(Orbit& orbit, const Flight& flight, engine::Vec3 pivot, float DeltaTime) const;

  Ref<engine::Node> mTargetPos, mBulletPos;
  engine::Vec2 mCachedMoveDetal;  // the turn that the player's fingers gave it: to the right, upwards
  CameraRotateLockType mRotateLockType = CameraRotateLockType::None;
  Ref<engine::Node> mAimedTargetObj;
  Flight mAimed;
  bool mFlew = false;
};
