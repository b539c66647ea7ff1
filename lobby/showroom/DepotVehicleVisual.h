#pragma once

#include "battle/visual/FakeProjectorShadow.h"
#include "battle/visual/VehicleVisual.h"

class DepotVehicle;

// The model of a vehicle in the hall or a preview: its owner sets its position, and only rotors move.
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
  FakeProjectorShadow vehicleShadow_;
  float depth_ = 0;  // metres
};
