#include "state/garage/study/VehicleStudyModuleManager.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleFittings.h"

// What the player has studied about the vehicle.
void StudyFitting(const AVehicle&, VehicleSetup& setup) {
  setup.All<VehicleStudy::Record>() = {VehicleStudyModuleManager::Ins().GetVehicleStudyData(setup.vehicle)};
}
