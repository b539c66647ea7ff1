#pragma once

#include "battle/visual/FakeProjectorShadow.h"
#include "battle/visual/VehicleVisual.h"

class DepotVehicle;

// The model of a vehicle that is only looked at: it stands as its owner says, and nothing of it moves but rotors.
class DepotVehicleVisual final : public VehicleVisual {
public:
  explicit DepotVehicleVisual(DepotVehicle& vehicle);
  void LoadModel(Ref<engine::Node> model, Ref<engine::Node> root) override;
  void DestoryVheicle() override;

  engine::Vec3 GetVehicleFireAngle() const override;  // as angles in the world
  engine::Vec3 GetVehicleFireDirection() const override;
  void UpdateVisualMovement(float DeltaTime, bool force) override;
  void UpdateVisualFire(float, bool) override {}
  void SynVheicleStateImmediate() override;
  void SetCameraFallow(bool) override {}
  void ProcessMeshShadowing(EQuality quality) override;

private:
  engine::Quat Aim() const;

  const DepotVehicle& depot_;
  FakeProjectorShadow mVehicleShadow;
  float depth_ = 0;  // metres
};
