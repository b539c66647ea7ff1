#pragma once

#include "state/garage/vehicles/VehicleDatas.h"

// Parameter of VehicleUpgradeUILogic: shows a vehicle that is sold for gold, and immediately asks whether to buy it.
struct VehicleToBuy {
  VehicleDatas::Vehicle vehicle;
};
