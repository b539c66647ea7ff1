#pragma once

#include "protocol/PROTO_VEHICLE.h"
#include "rules/economy/Prices.h"
#include "rules/growth/VehicleSetup.h"

#include <span>

// The refund for a vehicle and its four parts: for their ranks when it restarts, also for its research and its
// abilities when it is broken up. StdVehicle has the shares.
Items VehicleReturns(const VehicleSetup& vehicle, bool breaks);

// The refund for a vehicle that is converted to another one: the full price of the abilities that the new one lacks.
Items AbilityReturns(std::span<const PROTO_VEHICLE::stRemouldSkill> abilities, std::int64_t becomes);
