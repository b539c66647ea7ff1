#pragma once

#include "rules/economy/Prices.h"
#include "rules/growth/VehicleSetup.h"

// What comes back of what a vehicle and its four parts have cost: of their ranks when it restarts, and of its
// research and its abilities too when it is broken up. StdVehicle has the shares.
Items VehicleReturns(const VehicleSetup& vehicle, bool breaks);
