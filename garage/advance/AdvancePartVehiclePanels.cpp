#include "garage/advance/screens/AdPartRefineSelectUILogic.h"
#include "garage/advance/screens/VehicleAdPartReplaceUILogic.h"
#include "garage/advance/screens/VehicleAdvencePartUILogic.h"
#include "garage/vehicles/screens/VehiclePanels.h"

// What the garage offers for a vehicle's advance parts. Their places are on its page: AdvancePartSlots.
void AdvancePartVehiclePanels(VehiclePanels& page) {
  page.Panel<VehicleAdvencePartUILogic>("AdvancePart");
  page.Panel<VehicleAdPartReplaceUILogic>("AdvancePartList", "LeftPanels");
  page.Panel<AdPartRefineSelectUILogic>("AdvencePartAttriList", "Windows");
}
