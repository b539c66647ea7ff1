#pragma once

#include "battle/vehicle/VehicleEquipment.h"

#include <string>

// Ammunition beside a vehicle in the hall, at the place that the lobby's camera has for it.
class VehicleAmmo final : public VehicleEquipment {
public:
  using VehicleEquipment::VehicleEquipment;
  std::string ModelResource() const;

protected:
  std::vector<Ref<engine::Node>> Mounts() const override;
  std::unique_ptr<VehicleEquipmentVisual> CreateEquipmentVisual(std::vector<Ref<engine::Node>> objects) override;
};
