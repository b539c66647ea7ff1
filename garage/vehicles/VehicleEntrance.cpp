#include "garage/vehicles/screens/VehicleSelectionUILogic.h"
#include "lobby/main/MainEntrances.h"

void VehicleEntrance(MainEntrances& main) { main.Panel<VehicleSelectionUILogic>("UserVehicleList"); }
