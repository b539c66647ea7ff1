#pragma once

#include "engine/math/types.h"

#include <optional>

class VehicleBase;

// How far the active gun can go down and up against the hull, degrees.
struct FireRange {
  float YawMin = 0, YawMax = 0;
};

// Where a vehicle's turret and camera point. Angles are degrees: "Angle" a heading, "YawAngle" a pitch, upwards
// positive. Part of VehicleBase.
//
// The player turns the camera; the turret's target follows it, and the turret turns after that as fast as it can. Other
// clients get the target now and then.
class VehicleAngles {
public:
  // ---- camera
  float GetCameraFollowYawAngle() const { return mCameraYawAngle; }
  void SetCameraFollowAngle(float angle) { mCameraAngle = angle; }
  virtual void SetCameraFollowYawAngle(float angle);  // within the gun's range
  engine::Vec3 GetCameraDirection() const { return mCameraAngleRotation * engine::kForward; }

  // ---- turret and gun: where they should point
  float GetFireAngle() const { return targetFireAngle_; }
  float GetFireYawAngle() const { return targetFireYawAngle_; }
  void SetFireAngle(float angle) { targetFireAngle_ = angle; }
  void SetFireYawAngle(float angle);                                                     // within the gun's range
  void SetInitFireAngle(float angle) { targetFireAngle_ = simulateFireAngle_ = angle; }  // at once
  float GetClampYawAngle(float YawAngle) const;
  FireRange GetFireRange() const;
  float YawAngleDeltaValue = 0;  // shifts both ends of the range

  // ---- where they point
  float GetSimFireAngle() const { return simulateFireAngle_; }
  float GetSimFireYawAngle() const { return simulateFireYawAngle_; }
  engine::Quat GetFireRotation() const { return engine::AngleAxis(simulateFireAngle_, engine::kUp); }
  engine::Vec3 GetFireDirection() const { return GetFireRotation() * engine::kForward; }
  engine::Quat GetFireYawRotation() const;
  engine::Vec3 GetFireYawDirection() const { return GetFireYawRotation() * engine::kForward; }
  float GetFireRotateSpeed() const;  // degrees a second
  bool IsFireAngleAlignmentCamera() const;
  virtual bool IsFireDirectionAlignmentCameraDirection() const;

  void UpdateFireRotate(float DeltaTime);
  void SyncFireHeadRotate();  // sends it to the others

protected:
  void UpdateCamAxisDelta();
  virtual void UpdateCameraRotateInput(float DeltaTime);
  void UpdateCameraRotate();
  virtual void UpdateCameraToFireRotate();
  void PointCamera(float angle, float yawAngle) {
    mCameraAngle = angle;
    mCameraYawAngle = yawAngle;
  }

  float mCameraAngle = 0, mCameraYawAngle = 0;
  engine::Quat mCameraAngleRotation;
  engine::Vec3 mCachedCamAxisDelta;  // this frame's input

private:
  VehicleBase& Self();
  const VehicleBase& Self() const;
  float Limited(float angle, float delta) const;
  float Reachable(float angle) const;
  void CountTurn(engine::Vec2 delta, float DeltaTime);
  bool Strayed() const;
  float GetFireRealRotateSpeedFactor(float DeltaTime);

  float targetFireAngle_ = 0, targetFireYawAngle_ = 0;
  float simulateFireAngle_ = 0, simulateFireYawAngle_ = 0;
  float cachedFireRotateSpeed_ = 1;
  bool isFireDirectionAlignmentCameraDirection_ = false;
  std::optional<engine::Vec2> sent_;         // the angles that were last sent
  bool turning_ = false;                     // the player turns the camera
  float lastRotateH_ = 0, lastRotateY_ = 0;  // the change since then
};
