#include "garage/factory/VehicleFactoryUILogic.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/growth/VehiclePanels.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>

// Vehicles that the factory makes have a button that leads there.
void FactoryVehiclePanels(VehiclePanels& page) {
  const auto made = [](const AVehicle& vehicle) {
    return !vehicle.IsOwn() && !vehicle.SharedSetup &&
           std::ranges::any_of(GetMetaDataMap<StdFactory>(), [&](const StdFactory& row) {
             const auto* item = GetMetaData<StdItem>(row.itemid);
             return item && item->item_to_param2 == vehicle.Id();
           });
  };
  page.Button(
      {.name = "FactoryButton",
       .order = 60,
       .shown = made,
       .open = [](VehicleUpgradeUILogic&) { UICommon::ShowQuickUI({QuickUIType(FunctionType::VehicheFactory)}); },
       .caption = [](const AVehicle&) { return L("ID_SourceName_29"); }});
}
