#pragma once

#include "rules/economy/Prices.h"
#include "rules/growth/VehicleSetup.h"

// The refund for a vehicle and its four parts: for their ranks when it restarts, also for its research and its
// abilities when it is broken up. StdVehicle has the shares.
Items VehicleReturns(const VehicleSetup& vehicle, bool breaks);
