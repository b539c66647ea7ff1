#pragma once

#include "state/garage/properties/PropertyChanges.h"

#include <array>

class AVehicle;

namespace VehiclePropertyManager {

// Scores, at most 1, for armour, movement, endurance, fire and sight (StdPropRadar).
std::array<float, 5> GetRadarParam(const VehicleSetup& setup);

// The vehicle's setup at another rank, with its parts at least at the same rank; at its highest one, with the best
// parts.
VehicleSetup Raised(const AVehicle& vehicle, int rank);

}  // namespace VehiclePropertyManager
