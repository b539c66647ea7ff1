#pragma once

#include "engine/math/types.h"
#include "engine/node.h"

class VehicleBase;

// Where a vehicle's active weapon would hit, and what the player aims at; computed each frame while the camera follows
// the vehicle. The vehicle reads it to turn its turret and to scatter its shots, the display to draw the crosshair.
class VehicleCollimation {
public:
  explicit VehicleCollimation(VehicleBase& InVehicle) : Vehicle(InVehicle) {}
  virtual ~VehicleCollimation();

  virtual void UpdateVehicleCollimation(float DeltaTime);
  void ResetCollimation();  // straight ahead

  virtual engine::Vec3 GetFireHitTargetPosition() const { return mFireHitTarget; }          // on the gun's line
  virtual engine::Vec3 GetCameraAimedTargetPosition() const { return mCameraAimedTarget; }  // on the camera's line
  engine::Vec3 GetRealFireTargetPosition() const { return mRealFireTargetPosition; }        // where a shell would end
  virtual float GetFireRadiusDistance() const { return mFireRadiusDistance; }  // of the crosshair's circle there, m
  virtual float GetFireDistanceMax() const;  // of the active weapon, or of the item that a racer aims
  virtual std::uint32_t CameraTargetLayer() const;
  bool IsBlockedByBunkers = false, IsHitPositionBlockedFromCamera = false;  // of artillery

  Ref<VehicleBase> GetCollimationRadiusTargetVehicle(engine::Vec3 StartPos, engine::Vec3 Dir) const;

  // A point of the scene that marks what is aimed at; it moves with a locked target.
  const Ref<engine::Node>& GetFireAimedTargetDump();
  void UpdateFireAimedTargetPosition(engine::Vec3 Pos);
  void SetFireAimedTargetParent(const Ref<engine::Node>& Parent);  // empty: none

  // ---- Nothing in the game calls what follows.
  // The point under the middle of the screen. False: nothing there, and the camera's own place.
  static bool GetScreenAimedWorldPosition(std::uint32_t layers, engine::Vec3& Pos);

protected:
  VehicleBase& Vehicle;
  engine::Vec3 mFireHitTarget, mCameraAimedTarget, mRealFireTargetPosition;
  float mFireRadiusDistance = 1;

private:
  void Release();
  void MarkAimPoint();
  void PointAt(engine::Vec3 at);
  void AimGun(engine::Vec3 start);
  Ref<engine::Node> AimCamera(engine::Vec3 start);
  Ref<engine::Node> Assist(engine::Vec3 start, engine::Vec3 way, float DeltaTime);
  float CircleRadius() const;
  void LockTarget(const Ref<engine::Node>& object);
  void Follow(const Ref<VehicleBase>& target, bool drags);

  Ref<engine::Node> mFireAimedTargetDump;
  bool mCachedAutoTargetFlag = false;  // the camera's own line met a vehicle: the assist doesn't pull
  int mFirstAimedFlag = 0;             // frames in which it has, up to 4
};
