#pragma once

#include "garage/vehicles/AVehicle.h"
#include "rules/garage/VehicleWays.h"

// A lent vehicle can't be raised, nor can the player choose what it carries.
inline bool IsLent(const AVehicle& vehicle) {
  return vehicle.VehicleData() && WayOf(*vehicle.VehicleData()) == VehicleWay::Lent;
}

// It is the player's own for good.
inline bool MayBeChanged(const AVehicle& vehicle) {
  return vehicle.IsOwn() && !vehicle.SharedSetup && !IsLent(vehicle);
}

// Whether its parts and rank may be raised: the player owns it, or can research it.
inline bool MayBeRaised(const AVehicle& vehicle) { return MayBeChanged(vehicle) || vehicle.IsResearchOpen(); }
