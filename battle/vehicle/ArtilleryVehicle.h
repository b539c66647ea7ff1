#pragma once

#include "battle/vehicle/RaziVehicle.h"
#include "battle/visual/GroundLine.h"

// It fires shells at a place on the ground, over obstacles. The player turns it like any other vehicle; up and down
// move the target nearer and further, and instead of a scope there is a view from above.
class ArtilleryVehicle final : public RaziVehicle {
public:
  using RaziVehicle::RaziVehicle;
  void DestoryVechicle() override;
  void Update(float DeltaTime) override;
  void EndAiming() { mAims = false; }  // the battle is over: its lines on the ground disappear

  float GetArtilleryDistanceFactor() const;  // of its reach, 0 to 1
  void SetCurArtilleryTargetDistance(float Distance) override;
  engine::Vec3 GetArtilleryVehicleFireTargetPosition() const;    // at that distance, where the turret points
  engine::Vec3 GetArtilleryVehicleCameraTargetPosition() const;  // where the camera does
  engine::Vec3 GetAimedFireTargetPosition(bool WithRandom) override;
  bool IsFireDirectionAlignmentCameraDirection() const override;
  void SetCameraFollowYawAngle(float angle) override;
  CameraData GetCameraData() const override;
  engine::Vec3 GetCameraAimedTargetPosition() const override { return GetCameraAimedPosition(); }
  std::unique_ptr<VehicleCollimation> CreateVehicleCollimation() override;

protected:
  void UpdateCameraRotateInput(float DeltaTime) override;
  void UpdateCameraToFireRotate() override;
  void UpdateAimedTarget(float DeltaTime, bool ForceUpdate) override;

private:
  void Elevate();
  void UpdateArtilleryTargetPos();
  void HideLines();

  bool mAims = true, mAimsAbility = false;
  float mGunDistance = 0;  // metres; where the gun aimed before the ability

  GroundLine mArea{GroundLine::Dotted, 0.7f};  // that will be hit
  // From above: where the camera and the gun point, and how far.
  GroundLine mReach{GroundLine::OverAll, 0.4f}, mLook{GroundLine::OverAll, 0.4f}, mWay{GroundLine::OverAll, 0.4f};
  GroundLine mArc{GroundLine::Plain, 0.6f};
};
