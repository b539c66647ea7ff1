#pragma once

#include "localserver/battle/BattlePlan.h"
#include "rules/growth/VehicleSetup.h"

namespace localserver {

// The battle's record of a vehicle, with everything that increases its strength.
VehicleInfo VehicleOf(const VehicleSetup& setup);
inline VehicleInfo VehicleOf(std::uint32_t stdVehicle, int rank = 1) {
  return VehicleOf(FactorySetup(stdVehicle, rank));
}

// Combat strength of a vehicle, for balancing the sides: a vehicle with twice the value is worth two others.
float StrengthOf(const VehicleInfo& vehicle);

}  // namespace localserver
