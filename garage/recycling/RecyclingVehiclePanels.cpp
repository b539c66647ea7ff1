#include "garage/recycling/VehicleDestoryUILogic.h"
#include "garage/vehicles/screens/VehiclePanels.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "tables/rows_vehicle.h"

void RecyclingVehiclePanels(VehiclePanels& page) {
  constexpr int kLent = 6;  // StdVehicle::have_type
  page.Panel<VehicleDestoryUILogic>("DestroyVehicle");
  page.Button({.name = "RecycleButton", .order = 50,
               .shown = [](const AVehicle& vehicle) {
                 const StdVehicle& row = *vehicle.VehicleData();
                 return vehicle.IsOwn() && !vehicle.SharedSetup && row.have_type != kLent && (vehicle.CurRank > 1 || row.can_break);
               },
               .open = [](VehicleUpgradeUILogic& screen) { screen.Open<VehicleDestoryUILogic>(screen.mCurVehicleData()); }});
}
