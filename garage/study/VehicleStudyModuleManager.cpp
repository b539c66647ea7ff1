/*
 * Keeps study records by vehicle id. A vehicle without one gets a fresh record with just its id
 * set, so callers need no null check.
 */
#include "garage/study/VehicleStudyModuleManager.h"

VehicleStudyModuleManager::Study VehicleStudyModuleManager::GetVehicleStudyData(std::uint32_t vehicle) const {
  const auto found = mDicServerVehicleStudy.find(vehicle);
  return found == mDicServerVehicleStudy.end() ? Study{.vehicle_std_id = vehicle} : found->second;
}

void VehicleStudyModuleManager::SetVehicleStudyData(const std::vector<Study>& all) {
  // The list replaces everything, so a vehicle it lacks counts as unstudied.
  mDicServerVehicleStudy.clear();
  for (const Study& study : all) AddVehicleStudyData(study);
}
