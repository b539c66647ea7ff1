#pragma once

#include "protocol/PROTO_VEHICLE.h"
#include "rules/economy/Prices.h"

#include <span>

// What comes back of what a vehicle and its four parts have cost: of their ranks when it begins anew, and of its
// research too when it is broken up. StdVehicle has the shares.
Items VehicleReturns(std::uint32_t vehicle, int rank, std::span<const PROTO_VEHICLE::stBasePart> parts, bool breaks);
