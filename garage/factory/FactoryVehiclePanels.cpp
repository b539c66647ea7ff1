#include "garage/factory/VehicleFactoryUILogic.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/growth/VehiclePanels.h"
#include "widgets/jumps/UICommon.h"

// Vehicles that the factory makes have a button that leads there.
void FactoryVehiclePanels(VehiclePanels& page) {
  page.Button({.name = "FactoryButton",
               .order = 60,
               .shown =
                   [](const AVehicle& vehicle) {
                     return !vehicle.IsOwn() && !vehicle.SharedSetup && VehicleFactoryManager::FactoryOf(vehicle.Id());
                   },
               .open =
                   [](VehicleUpgradeUILogic& screen) {
                     VehicleFactoryManager::Ins().SelectFactoryOf(screen.mCurVehicleData()->Id());
                     UICommon::ShowQuickUI({QuickUIType(FunctionType::VehicheFactory)});
                   },
               .caption = [](const AVehicle&) { return L("ID_SourceName_29"); }});
}
