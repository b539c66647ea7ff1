#pragma once

#include "garage/vehicles/VehicleDatas.h"

// The parameter with which VehicleUpgradeUILogic shows a vehicle that is sold for gold, and at once asks whether they
// buys it.
struct VehicleToBuy {
  VehicleDatas::Vehicle vehicle;
};
