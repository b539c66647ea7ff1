#pragma once

#include "rules/garage/VehicleWays.h"
#include "state/garage/vehicles/AVehicle.h"

// A lent vehicle can't be upgraded, and its equipment can't be changed.
inline bool IsLent(const AVehicle& vehicle) {
  return vehicle.VehicleData() && WayOf(*vehicle.VehicleData()) == VehicleWay::Lent;
}

// Whether the player owns the vehicle permanently: it is neither lent nor another player's.
inline bool MayBeChanged(const AVehicle& vehicle) {
  return vehicle.IsOwn() && !vehicle.SharedSetup && !IsLent(vehicle);
}

// Whether the vehicle's parts and rank can be upgraded: the player owns it permanently, or can research it.
inline bool MayBeRaised(const AVehicle& vehicle) { return MayBeChanged(vehicle) || vehicle.IsResearchOpen(); }
