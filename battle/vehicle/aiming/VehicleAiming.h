#pragma once

#include "engine/math/types.h"
#include "engine/node.h"

#include <memory>

class VehicleBase;
class VehicleCollimation;

// What a vehicle aims at. Part of VehicleBase.
//
// VehicleCollimation finds it each frame; with the aim assist on, the player's camera then turns to it. Every other
// vehicle points its gun at the target that its own client has sent.
class VehicleAiming {
public:
  VehicleAiming();
  virtual ~VehicleAiming();
  VehicleCollimation& GetVehicleCollimation();  // created on first use

  // ---- points
  engine::Vec3 GetCameraAimedPosition() const { return cachedCameraAimedTargetPosition_; }  // where the camera looks
  void SetCameraAimedTargetPosition(engine::Vec3 at) { cachedCameraAimedTargetPosition_ = at; }
  // Where the gun would hit; `WithRandom`: where one shot goes, somewhere in the crosshair's circle.
  virtual engine::Vec3 GetAimedFireTargetPosition(bool WithRandom);
  void SetAimedFireTargetPosition(engine::Vec3 at) { cachedAimedFireTargetPosition_ = at; }
  float GetFireDistance();  // to that point, metres
  // Of artillery: how far away it aims, metres.
  float GetCurrentArtilleryTargetDistance() const { return mCurArtilleryTargetDistance; }
  virtual void SetCurArtilleryTargetDistance(float Distance) { mCurArtilleryTargetDistance = Distance; }

  // ---- targets; empty: none
  const Ref<VehicleBase>& GetAimedTarget() const { return mCachedAimedTarget; }  // locked: turret and camera follow it
  void SetAimedTarget(const Ref<VehicleBase>& target) { mCachedAimedTarget = target; }
  const Ref<VehicleBase>& GetCameraAimedTarget() const { return mCachedCameraAimedTarget; }  // under the crosshair
  void SetCameraAimedTarget(const Ref<VehicleBase>& target);
  void SetCameraAimedTargetInGrass(const Ref<VehicleBase>& target);  // it is outlined
  // On the gun's line.
  const Ref<VehicleBase>& GetTurretFireAimedTarget() const { return mCachedTurretFireAimedTarget; }
  void SetTurretFireAimedTarget(const Ref<VehicleBase>& target) { mCachedTurretFireAimedTarget = target; }
  void SetAimedTargetDump(const Ref<engine::Node>& node) { aimedTargetDump_ = node; }  // marks the aim point
  void ClearAimedTarget();
  float GetAutoAimedCollimationRadius() const;  // as a target: how near the crosshair must be, metres

  bool EnabledAimedTargetBodyCenter = false;  // aims at the target's middle
  bool LockCameraViewToFireTarget = true;     // the camera keeps to the aim point even without a target
  bool HelperCollimationAimed = false;        // the tutorial's stronger help
  bool EnabledCollimationUpdate = true;
  bool AimedTargetInsideAimedDistance = false;  // the aim point is too near to turn to
  int AimedTargetLayer = 0;                     // of what the camera looks at

protected:
  void UpdateCollimation(float DeltaTime);
  virtual void UpdateAimedTarget(float DeltaTime, bool ForceUpdate);
  void UpdateSyncAimedTarget();  // sends it to the other clients
  void KeepAimedTarget();        // they know it already
  float mCurArtilleryTargetDistance = 0;

private:
  VehicleBase& Self();
  const VehicleBase& Self() const;
  bool LosesTarget(const VehicleBase& target) const;

  std::unique_ptr<VehicleCollimation> vehicleCollimation_;
  Ref<VehicleBase> mCachedAimedTarget, mCachedCameraAimedTarget, mCachedCameraAimedTargetInGrass,
      mCachedTurretFireAimedTarget;
  Ref<engine::Node> aimedTargetDump_;
  engine::Vec3 cachedAimedFireTargetPosition_, cachedCameraAimedTargetPosition_;
  int syncAimedTargetID_ = -1;  // as sent to the others
};
