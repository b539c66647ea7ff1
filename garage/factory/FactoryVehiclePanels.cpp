/*
 * Adds the factory button to a vehicle's page and passes clicks to OpenFactoryOf.
 */
#include "garage/factory/OpenFactory.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "state/garage/factory/VehicleFactoryManager.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/growth/VehiclePanels.h"

// Vehicles that the factory makes have a button that leads there.
void FactoryVehiclePanels(VehiclePanels& page) {
  page.Button({.name = "FactoryButton",
               .order = 60,
               .shown =
                   [](const AVehicle& vehicle) {
                     // All three must hold: the vehicle isn't the player's own, it carries no
                     // shared setup, and FactoryOf finds a factory for it.
                     return !vehicle.IsOwn() && !vehicle.SharedSetup && VehicleFactoryManager::FactoryOf(vehicle.Id());
                   },
               .open = [](VehicleUpgradeUILogic& screen) { OpenFactoryOf(*screen.mCurVehicleData()->VehicleData()); },
               .caption = [](const AVehicle&) { return L("ID_SourceName_29"); }});
}
