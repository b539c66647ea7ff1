#pragma once

#include "garage/properties/PropertyChanges.h"

#include <array>

class AVehicle;

namespace VehiclePropertyManager {

// Those that a screen shows (StdPropShow::ShowType), in the order in which players read them.
std::vector<PropShowProperty> GetPropertys(const VehicleSetup& setup, PropertyShowInUI shown);

// How good it is at armour, movement, endurance, fire and sight (StdPropRadar): 1 at most.
std::array<float, 5> GetRadarParam(const VehicleSetup& setup);

// The vehicle at another rank, to which its parts have come as well.
VehicleSetup Raised(const AVehicle& vehicle, int rank);

}  // namespace VehiclePropertyManager
