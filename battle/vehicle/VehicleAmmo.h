#pragma once

#include "battle/vehicle/VehicleEquipment.h"

#include <string>

// The ammunition that is displayed beside a vehicle in the garage, at a place that the camera there provides.
class VehicleAmmo final : public VehicleEquipment {
public:
  using VehicleEquipment::VehicleEquipment;
  std::string ModelResource() const;

protected:
  std::vector<Ref<engine::Node>> Mounts() const override;
  std::unique_ptr<VehicleEquipmentVisual> CreateEquipmentVisual(std::vector<Ref<engine::Node>> objects) override;
};
