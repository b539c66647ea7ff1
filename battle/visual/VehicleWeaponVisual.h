#pragma once

#include "battle/visual/VehicleBattleCurve.h"
#include "battle/visual/VehicleEquipmentVisual.h"

class VehicleWeapon;

// A gun: it goes up and down with the aim, and jumps back when it fires.
class VehicleWeaponVisual final : public VehicleEquipmentVisual {
public:
  VehicleWeaponVisual(VehicleWeapon& weapon, std::vector<Ref<engine::Node>> objects);
  engine::Vec3 MainFirePos() const;  // at the muzzle of the first one
  void PlayFireEffect() { recoil_.Begin(); }
  void UpdateVisual(float DeltaTime, bool force) override;
  void VehicleViewLODChanged(EVehicleViewLOD NewLOD) override;

private:
  VehicleWeapon& Weapon;
  RockAnimation recoil_{&VehicleBattleCurve::sFireTurretOffsetCurve, &VehicleBattleCurve::sFireTurretOffsetTime};
};
