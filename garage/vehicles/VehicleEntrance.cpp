/*
 * Registers three vehicle panels with the main entrances, pairing each screen type with the name
 * under which it is to appear.
 */
#include "garage/vehicles/screens/VehiclePropertyUILogic.h"
#include "lobby/main/MainEntrances.h"
#include "lobby/vehicles/NewDVehicleTypeSelectUILogic.h"
#include "lobby/vehicles/VehicleSelectionUILogic.h"

void VehicleEntrance(MainEntrances& main) {
  main.Panel<NewDVehicleTypeSelectUILogic>("VehicleTypeButton");
  main.Panel<VehicleSelectionUILogic>("UserVehicleList");
  main.Panel<VehiclePropertyUILogic>("VehiclePropertys");
}
