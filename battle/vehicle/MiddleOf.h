#pragma once

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/VehicleVisual.h"

// Where others aim at a vehicle: the middle of its body, or its place as long as it has no model.
inline engine::Vec3 MiddleOf(const VehicleBase& vehicle) {
  const VehicleVisual* visual = vehicle.GetVehicleVisual();
  return visual ? visual->GetVehicleBodyCenterPosition() : vehicle.GetPosition();
}
