#pragma once

#include "battle/visual/DriveSmoke.h"
#include "battle/visual/EngineSound.h"
#include "battle/visual/VehicleTurret.h"
#include "battle/visual/VehicleVisual.h"

// The model of a helicopter: it hangs in the air, leans into its way, and falls spinning when it is shot down.
class HelicopterVehicleVisual final : public VehicleVisual {
public:
  using VehicleVisual::VehicleVisual;
  void LoadModel(Ref<engine::Node> model, Ref<engine::Node> root) override;
  void DestoryVheicle() override;

  engine::Vec3 GetPosition() const override { return cachedPosition_; }
  engine::Vec3 GetVehicleBodyCenterPosition() const override;
  engine::Vec3 GetVehicleFireDirection() const override { return turret_.FireDirection(); }
  engine::Vec3 GetVehicleFireAngle() const override { return turret_.FireAngle(); }

  void UpdateVisualMovement(float DeltaTime, bool force) override;
  void UpdateVisualFire(float DeltaTime, bool force) override;
  void SynVheicleStateImmediate() override;
  void OnDie(bool dieFlag, bool playAudio) override;
  void OnRelive() override;

private:
  void Follow(float DeltaTime);
  void Fall(float DeltaTime);
  void Lean(float DeltaTime);
  void UpdateRotators(float DeltaTime);
  void Place();

  VehicleTurret turret_;
  DriveSmoke smoke_;
  EngineSound engine_;
  engine::Vec3 cachedPosition_, lastStep_;
  engine::Vec3 lean_;                  // of the hull: pitch, heading, roll; degrees
  float updateTime_ = 0;               // s of the curve on which it bobs
  bool doDieAnimation_ = false;        // it falls
  bool explodes_ = false;              // and burns, when it comes down
  float dieAnimationSpeed_ = 0;        // metres a second
  float dieAnimationRotateSpeed_ = 0;  // degrees a second
};
