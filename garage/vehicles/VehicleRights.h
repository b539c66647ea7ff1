#pragma once

#include "garage/vehicles/AVehicle.h"
#include "rules/garage/VehicleWays.h"

// Who has a vehicle only for a while can't raise it, nor choose what it carries.
inline bool IsLent(const AVehicle& vehicle) {
  return vehicle.VehicleData() && WayOf(*vehicle.VehicleData()) == VehicleWay::Lent;
}

// It is the player's own for good.
inline bool MayBeChanged(const AVehicle& vehicle) {
  return vehicle.IsOwn() && !vehicle.SharedSetup && !IsLent(vehicle);
}
