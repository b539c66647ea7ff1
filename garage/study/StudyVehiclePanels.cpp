/*
 * Adds the study button to a vehicle's page, with callbacks that decide when it is shown, when it
 * is red and what it opens.
 */
#include "garage/study/VehicleStudyUILogic.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "ui/UISubsystem.h"
#include "widgets/growth/VehiclePanels.h"

// The button for the study of a remoulded vehicle.
void StudyVehiclePanels(VehiclePanels& page) {
  page.Button({.name = "StudyButton",
               .order = 35,
               .text = "ID_VehicleStudy",
               .shown =
                   [](const AVehicle& vehicle) {
                     return !vehicle.SharedSetup && vehicle.IsRemouldVehicle() && vehicle.CanStudy();
                   },
               .red =
                   [](const AVehicle& vehicle) {
                     const auto id = std::uint32_t(vehicle.Id());
                     // A vehicle that isn't owned gets no red sign; for the rest a reward to
                     // collect or one node that can be raised is enough.
                     return vehicle.IsOwn() &&
                            (VehicleStudyModuleManager::Ins().HasTaskReward(id) || VehicleStudyUILogic::CanRaise(id));
                   },
               .open =
                   [](VehicleUpgradeUILogic& screen) {
                     UISubsystem::PushUIPlugin<VehicleStudyUILogic>(nullptr, screen.mCurVehicleData());
                   }});
}
