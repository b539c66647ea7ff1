#pragma once

#include "battle/visual/DriveSmoke.h"
#include "battle/visual/EngineSound.h"
#include "battle/visual/FakeProjectorShadow.h"
#include "battle/visual/TurretFlight.h"
#include "battle/visual/VehicleBattleCurve.h"
#include "battle/visual/VehicleTrail.h"
#include "battle/visual/VehicleTurret.h"
#include "battle/visual/VehicleVisual.h"
#include "battle/visual/VehicleWheelController.h"

// The model of a ground vehicle: it follows the displayed position with inertia, rocks, and leaves dust and marks.
// tests/tools/content_test.cpp checks the structure that a model needs.
class RaziVehicleVisual final : public VehicleVisual {
public:
  using VehicleVisual::VehicleVisual;
  void LoadModel(Ref<engine::Node> model, Ref<engine::Node> root) override;
  void AllWeaponCreateFinished() override;
  void DestoryVheicle() override;

  engine::Vec3 GetPosition() const override { return pose_.position; }
  engine::Quat GetTerrainRotation() const override { return pose_.terrain; }
  engine::Vec3 GetVehicleBodyCenterPosition() const override;
  engine::Vec3 GetVehicleFireDirection() const override { return turret_.FireDirection(); }
  engine::Vec3 GetVehicleFireAngle() const override { return turret_.FireAngle(); }
  bool IsVehicleTurret(const Ref<engine::Node>& object) const override;

  void UpdateVisualMovement(float DeltaTime, bool force) override;  // RaziVisualMotion.cpp, and what follows
  void UpdateVisualFire(float DeltaTime, bool force) override;
  void SynVheicleStateImmediate() override;
  void DoVehicleForwardAnimation() override { setOff_.Restart(); }
  void DoVehicleBackwardAnimation() override { brake_.Restart(); }
  void SetHitGroundBegin(float strength) override;
  void PlayFireEffect(const VehicleWeapon& weapon) override;
  void OnDie(bool dieFlag, bool playAudio) override;
  void OnRelive() override;
  // The track of a side tears until it is repaired, or one of its wheels comes off if the model has no torn track.
  // Other sides only stop the vehicle.
  void BrokenTracks(EHitSide side, bool broken);

  void VehicleViewChanged(EVehicleView NewView) override;
  void VehicleViewLODChanged(EVehicleViewLOD NewLOD) override;
  void SetCameraFallow(bool followed) override;
  void ProcessMeshShadowing(EQuality quality) override;

private:
  void BuildEffects();
  void StopShells(bool stops);  // with turret and launcher

  BodyPose::Motion Motion(bool force) const;
  void RockBody(float DeltaTime);
  void RunGear(float DeltaTime);
  int GetVisualMoveDirection() const;

  VehicleTurret turret_;
  std::vector<Ref<engine::Node>> battery_;  // colliders of its launchers
  FakeProjectorShadow arenaFakeShadow_;
  VehicleWheelController wheels_;
  VehicleTrail trails_[2];
  DriveSmoke smoke_;
  EngineSound engine_;

  TurretFlight blownOff_;
  bool falls_ = false;    // a wreck that died in the air
  float fallHeight_ = 0;  // where it should be by now

  BodyPose pose_;
  RockAnimation setOff_{&VehicleBattleCurve::sMoveForwardRotateCurve, &VehicleBattleCurve::sMoveForwardRotateTime};
  RockAnimation brake_{&VehicleBattleCurve::sMoveBackwardRotateCurve, &VehicleBattleCurve::sMoveBackwardRotateTime};
  RockAnimation landing_{&VehicleBattleCurve::sHitGroundCurve, &VehicleBattleCurve::sHitGroundCurveTime};
  RockAnimation recoil_{&VehicleBattleCurve::sFireBodyRotateCurve, &VehicleBattleCurve::sFireBodyRotateTime};
  float fireBodyAimAmount_ = 0;  // of the running recoil, degrees
  float hitGround_ = 0;          // strength of the landing
  float cachedMoveSpeed_ = 0;    // of wheels, tracks and dust: smoothed
  float cachedMoveDir_ = 0;      // 1 forwards, -1 backwards
};
