#pragma once

#include "battle/vehicle/VehicleEquipment.h"

#include <string>

struct StdVehicleArm;

// A plate of armour on one side of a vehicle. It takes what hits that side, and falls off when its hit points are gone.
class VehicleArmor final : public VehicleEquipment {
public:
  VehicleArmor(VehicleBase& vehicle, const VehicleEquipInfo& info);

  // One model has the plates of all sides; empty when the vehicle has none for this part.
  std::string FileRes() const;
  void ShowPlate();  // as long as it has hit points, unless a theme covers the vehicle

protected:
  std::unique_ptr<VehicleEquipmentVisual> CreateEquipmentVisual(std::vector<Ref<engine::Node>> objects) override;

private:
  const StdVehicleArm* model_;
};
