/*
 * Adds the promotion panel and the button that opens it to the garage's page. The button's
 * visibility and red mark are worked out from VehicleRDPromotionDataManager for the vehicle passed
 * in, and a click hands the page's current vehicle to the panel.
 */
#include "garage/promotion/VehiclePromotionUILogic.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "tables/rows_vehicle.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/growth/VehiclePanels.h"

// The panel with the tasks that turn a vehicle into a better one.
void PromotionVehiclePanels(VehiclePanels& page) {
  page.Panel<VehiclePromotionUILogic>("PromotionObj");
  page.Button(
      {.name = "PromotionButton",
       .order = 40,
       .shown =
           [](const AVehicle& vehicle) {
             // E_CanPromotion needs an owned vehicle whose last task isn't rewarded yet, so the
             // button goes once that reward is taken.
             return !vehicle.SharedSetup && VehicleRDPromotionDataManager::Ins().VehiclePromotionState(vehicle) ==
                                                EPromotionState::E_CanPromotion;
           },
       .red = [](const AVehicle& vehicle) { return VehicleRDPromotionDataManager::Ins().ShowPromoteRed(vehicle); },
       .open = [](VehicleUpgradeUILogic& screen) { screen.Open<VehiclePromotionUILogic>(screen.mCurVehicleData()); },
       .caption = [](const AVehicle&) { return L("ID_OP_Promotion"); }});
}
