#include "garage/study/VehicleStudyModuleManager.h"
#include "garage/vehicles/AVehicle.h"
#include "garage/vehicles/VehicleFittings.h"

// What was found out about it.
void StudyFitting(const AVehicle&, VehicleSetup& setup) {
  setup.All<VehicleStudy::Record>() = {VehicleStudyModuleManager::Ins().GetVehicleStudyData(setup.vehicle)};
}
