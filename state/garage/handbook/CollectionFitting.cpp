/*
 * Writes the collections that the player's current vehicles complete into a vehicle's setup; the
 * vehicle being fitted has no influence on the result.
 */
#include "rules/garage/Collections.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/garage/vehicles/VehicleFittings.h"

void CollectionFitting(const AVehicle&, VehicleSetup& setup) {
  std::vector<std::int32_t> vehicles;
  for (const auto& one : VehicleDatas::Ins().CurVehiclesHaveList) vehicles.push_back(one->Id());
  setup.All<Collections::Complete>() = Collections::CompleteWith(vehicles);
}
