#pragma once

#include "garage/properties/PropShowProperty.h"
#include "tables/enums.h"

class AVehicle;

namespace VehiclePropertyManager {

// Those that a screen shows (StdPropShow::ShowType), with its parts and weapons, in the order in which players read them.
std::vector<PropShowProperty> GetPropertys(const AVehicle& vehicle, PropertyShowInUI shown);

}  // namespace VehiclePropertyManager
