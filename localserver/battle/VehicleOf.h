#pragma once

#include "localserver/battle/BattlePlan.h"
#include "rules/growth/VehicleSetup.h"

namespace localserver {

// The battle's record of a vehicle: what it fights with, by all that makes it strong.
VehicleInfo VehicleOf(const VehicleSetup& setup);
inline VehicleInfo VehicleOf(std::uint32_t stdVehicle, int rank = 1) { return VehicleOf(Factory(stdVehicle, rank)); }

// How good it is in a fight: twice as much wins against twice as many. Sides are made even by it.
float StrengthOf(const VehicleInfo& vehicle);

}  // namespace localserver
