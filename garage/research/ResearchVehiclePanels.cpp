/*
 * Adds a button to the page of a vehicle that the player doesn't own; it names the vehicle from
 * which that one is made and opens its page.
 */
#include "base/Format.h"
#include "garage/research/ResearchTree.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "tables/rows_vehicle.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/growth/VehiclePanels.h"

// Vehicles that are made from another one have a button that leads to it.
void ResearchVehiclePanels(VehiclePanels& page) {
  page.Button({.name = "MadeOfButton",
               .order = 60,
               .shown =
                   [](const AVehicle& vehicle) {
                     // The caption and the jump use the result of MadeOf without a check, so the
                     // button must stay hidden when it is null.
                     return !vehicle.IsOwn() && !vehicle.SharedSetup && ResearchTree::MadeOf(vehicle);
                   },
               .open =
                   [](VehicleUpgradeUILogic& screen) {
                     // Fetched before the page closes, because the current vehicle is read from
                     // that page.
                     const auto first = ResearchTree::MadeOf(*screen.mCurVehicleData());
                     UISubsystem::CloseUI(&screen);  // it can't be opened over itself
                     UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, first);
                   },
               .caption =
                   [](const AVehicle& vehicle) {
                     return Format(L("ID_MadeOf"), L(ResearchTree::MadeOf(vehicle)->VehicleData()->name));
                   }});
}
