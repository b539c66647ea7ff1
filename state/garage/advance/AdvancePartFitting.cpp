#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/vehicles/VehicleFittings.h"

// The advance parts that the player has mounted on the vehicle.
void AdvancePartFitting(const AVehicle&, VehicleSetup& setup) {
  for (const AdvanceParts::Part& part : AdvencePartManager::Ins().mAdPartList)
    if (part.AdvencePartSlotStdID / 100 == setup.vehicle) setup.All<AdvanceParts::Part>().push_back(part);
}
