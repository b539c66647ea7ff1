#pragma once

#include "localserver/battle/BattlePlan.h"

namespace localserver {

// A vehicle as it comes from the factory: the row's values at this rank, and its first weapons.
VehicleInfo VehicleOf(std::uint32_t stdVehicle, int rank = 1);

}  // namespace localserver
