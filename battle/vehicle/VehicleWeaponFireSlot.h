#pragma once

#include "engine/node.h"

#include <vector>

// One model of a weapon with its muzzles. Shells start behind each muzzle, within the barrel, so that very close
// targets are hit.
class VehicleWeaponFireSlot {
public:
  explicit VehicleWeaponFireSlot(Ref<engine::Node> InTurret);

  Ref<engine::Node> Turret;
  engine::Vec3 TurretBaseLPositions;                 // against its mount
  std::vector<Ref<engine::Node>> FireParticlePoses;  // the muzzles; without any, the model itself
  std::vector<Ref<engine::Node>> FireBasePoses;      // for each muzzle
  engine::Vec3 MainFirePos() const;
};
