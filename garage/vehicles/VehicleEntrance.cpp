#include "garage/vehicles/screens/NewDVehicleTypeSelectUILogic.h"
#include "garage/vehicles/screens/VehiclePropertyUILogic.h"
#include "garage/vehicles/screens/VehicleSelectionUILogic.h"
#include "lobby/main/MainEntrances.h"

void VehicleEntrance(MainEntrances& main) {
  main.Panel<NewDVehicleTypeSelectUILogic>("VehicleTypeButton");
  main.Panel<VehicleSelectionUILogic>("UserVehicleList");
  main.Panel<VehiclePropertyUILogic>("VehiclePropertys");
}
