#pragma once

#include "battle/rules/VehicleSetup.h"
#include "localserver/battle/BattlePlan.h"

namespace localserver {

// The battle's record of a vehicle: what it fights with, by all that makes it strong.
VehicleInfo VehicleOf(const VehicleSetup& setup);
inline VehicleInfo VehicleOf(std::uint32_t stdVehicle, int rank = 1) { return VehicleOf(Factory(stdVehicle, rank)); }

// How good it is in a fight: twice as much wins against twice as many. Sides are made even by it.
float StrengthOf(const VehicleInfo& vehicle);

}  // namespace localserver
