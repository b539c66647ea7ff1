#pragma once

#include "garage/properties/PropShowProperty.h"
#include "tables/enums.h"

#include <array>

class AVehicle;

namespace VehiclePropertyManager {

// Those that a screen shows (StdPropShow::ShowType), with its parts and weapons, in the order in which players read them.
std::vector<PropShowProperty> GetPropertys(const AVehicle& vehicle, PropertyShowInUI shown);

// How good it is at armour, movement, endurance, fire and sight (StdPropRadar): 1 at most.
std::array<float, 5> GetRadarParam(const AVehicle& vehicle);

}  // namespace VehiclePropertyManager
