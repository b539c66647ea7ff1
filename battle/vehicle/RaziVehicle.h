#pragma once

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/RaziVehicleVisual.h"

// A ground vehicle: tank, armoured car, turret, roadblock. Its model comes some frames after it.
class RaziVehicle : public VehicleBase {
public:
  explicit RaziVehicle(const NewVehicle& made);
  void DestoryVechicle() override;
  VehicleVisual* GetVehicleVisual() const override { return mRaziVisual.get(); }
  float GetTerrainHeightOffset() const override;

private:
  void OnModel(Ref<engine::Node> model, const NewVehicle& made);

  std::unique_ptr<RaziVehicleVisual> mRaziVisual;
};
