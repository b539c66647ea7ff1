/*
 * Gives the shared vehicle code a visual to work with, and passes the start and end of battle
 * effects on to it.
 */
#pragma once

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/RaziVehicleVisual.h"

// A ground vehicle: tank, armoured car, turret, roadblock.
class RaziVehicle : public VehicleBase {
public:
  explicit RaziVehicle(const NewVehicle& made);
  void DestoryVechicle() override;
  VehicleVisual* GetVehicleVisual() const override { return mRaziVisual.get(); }
  float GetTerrainHeightOffset() const override { return -0.05f; }
  void ApplyBattleEffect(EHitSide Side, int EffectType) override;
  void RemoveBattleEffect(int EffectType) override;

private:
  // Gone before the base destructor runs; there GetVehicleVisual() gives null.
  std::unique_ptr<RaziVehicleVisual> mRaziVisual;
};
