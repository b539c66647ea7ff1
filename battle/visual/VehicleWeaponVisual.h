#pragma once

#include "battle/vehicle/VehicleWeaponFireSlot.h"
#include "battle/visual/VehicleBattleCurve.h"
#include "battle/visual/VehicleEquipmentVisual.h"

#include <span>

class VehicleWeapon;

// A gun: it goes up and down with the aim, and jumps back when it fires.
class VehicleWeaponVisual final : public VehicleEquipmentVisual {
public:
  VehicleWeaponVisual(VehicleWeapon& weapon, std::vector<Ref<engine::Node>> objects);
  std::span<VehicleWeaponFireSlot> GetWeaponFireSlots() { return fireTurrets_; }  // one for each model
  void PlayFireEffect() { recoil_.Begin(); }
  void UpdateVisual(float DeltaTime, bool force) override;
  void VehicleViewLODChanged(EVehicleViewLOD NewLOD) override;

private:
  VehicleWeapon& weapon_;
  std::vector<VehicleWeaponFireSlot> fireTurrets_;
  RockAnimation recoil_{&VehicleBattleCurve::sFireTurretOffsetCurve, &VehicleBattleCurve::sFireTurretOffsetTime};
};
