#pragma once

#include "tables/rows_vehicle.h"

#include <algorithm>
#include <cstdint>
#include <vector>

// The sets of vehicles in the handbook (StdCollection). Each place accepts one of several vehicles, such as a tank and
// its rebuilt version.
namespace Collections {

// Of a VehicleSetup: a set that its driver has complete.
struct Complete {
  std::int32_t id;
};

std::vector<std::vector<std::int32_t>> PlacesOf(const StdCollection& set);
std::vector<Complete> CompleteWith(const std::vector<std::int32_t>& vehicles);

// Whether the set's bonus is for this vehicle.
bool CountsFor(const StdCollection& set, const StdVehicle& vehicle);

}  // namespace Collections
