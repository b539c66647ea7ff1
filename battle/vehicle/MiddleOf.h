#pragma once

#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/VehicleVisual.h"

// Where others aim at a vehicle: the middle of its body, or its place as long as it has no model.
inline engine::Vec3 MiddleOf(const VehicleBase& vehicle) {
  const VehicleVisual* visual = vehicle.GetVehicleVisual();
  return visual ? visual->GetVehicleBodyCenterPosition() : vehicle.GetPosition();
}

// Where the player sees it: the model follows its place with inertia, metres behind at full speed.
inline engine::Vec3 DrawnPlaceOf(const VehicleBase& vehicle) {
  const VehicleVisual* visual = vehicle.GetVehicleVisual();
  return visual && visual->GetGameObject() ? visual->GetPosition() : vehicle.GetPosition();
}
