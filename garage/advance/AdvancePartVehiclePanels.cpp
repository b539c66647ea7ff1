#include "garage/advance/screens/AdPartRefineSelectUILogic.h"
#include "garage/advance/screens/VehicleAdPartReplaceUILogic.h"
#include "garage/advance/screens/VehicleAdvencePartUILogic.h"
#include "widgets/growth/VehiclePanels.h"

// The garage's panels for a vehicle's advance parts. Their slots are on the vehicle's own page: AdvancePartSlots.
void AdvancePartVehiclePanels(VehiclePanels& page) {
  page.Panel<VehicleAdvencePartUILogic>("AdvancePart");
  page.Panel<VehicleAdPartReplaceUILogic>("AdvancePartList", "LeftPanels");
  page.Panel<AdPartRefineSelectUILogic>("AdvencePartAttriList", "Windows");
}
