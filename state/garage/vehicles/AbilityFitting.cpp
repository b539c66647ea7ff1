/*
 * Replaces the remould skills in the setup with those that VehicleRemouldData has for this
 * vehicle, dropping earlier entries.
 */
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleFittings.h"
#include "state/garage/vehicles/VehicleRemouldData.h"

// The levels of the vehicle's abilities.
void AbilityFitting(const AVehicle& vehicle, VehicleSetup& setup) {
  setup.All<VehicleRemouldData::Skill>() = VehicleRemouldData::Ins().GetVsRemouldSkillList(std::uint32_t(vehicle.Id()));
}
