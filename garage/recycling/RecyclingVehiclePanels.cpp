/*
 * Adds the panel for resetting or breaking down a vehicle to the garage's page, along with the
 * button that opens it for the current vehicle.
 */
#include "garage/recycling/VehicleDestoryUILogic.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "tables/rows_vehicle.h"
#include "widgets/growth/VehiclePanels.h"

void RecyclingVehiclePanels(VehiclePanels& page) {
  page.Panel<VehicleDestoryUILogic>("DestroyVehicle");
  page.Button(
      {.name = "RecycleButton",
       .order = 50,
       .text = "ID_VehicleRecycle",
       .shown =
           [](const AVehicle& vehicle) {
             // There must be something to do: a rank above 1 can be reset, and a vehicle at rank 1
             // needs can_break.
             return MayBeChanged(vehicle) && (vehicle.CurRank > 1 || vehicle.VehicleData()->can_break);
           },
       .open = [](VehicleUpgradeUILogic& screen) { screen.Open<VehicleDestoryUILogic>(screen.mCurVehicleData()); }});
}
