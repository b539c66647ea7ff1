#pragma once

#include "state/garage/vehicles/VehicleDatas.h"

// Parameter of VehicleUpgradeUILogic: shows a vehicle and begins to buy or research it, as the page's own
// button does.
struct VehicleToGet {
  VehicleDatas::Vehicle vehicle;
};
