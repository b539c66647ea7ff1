#pragma once

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/HelicopterVehicleVisual.h"

// A vehicle that flies over everything, slides sideways, and turns where its player looks.
class HelicopterVehicle final : public VehicleBase {
public:
  explicit HelicopterVehicle(const NewVehicle& made);
  void DestoryVechicle() override;
  VehicleVisual* GetVehicleVisual() const override { return mHelicopterVisual.get(); }
  float GetTerrainHeightOffset() const override;
  float GetVehicleTerrainHeight(engine::Vec3 pos) const override;
  engine::Vec2 GetVehicleMoveAxis(engine::Vec2 stick) const override;

private:
  std::unique_ptr<HelicopterVehicleVisual> mHelicopterVisual;
};
