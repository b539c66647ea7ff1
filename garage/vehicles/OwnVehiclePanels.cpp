/*
 * Fills a vehicle page with one part panel and four buttons. The page gets callbacks instead of a
 * vehicle, so what a button shows and opens depends on the vehicle or screen handed over at the
 * time of the call. Buttons that lead to another screen pass through AddButtonTo, which may leave
 * them out.
 */
#include "garage/vehicles/screens/VehicleSubPartUpgradeUILogic.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "rules/garage/Remoulding.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "state/lobby/unlock/Refusals.h"
#include "ui/ScreenTable.h"
#include "ui/UISubsystem.h"
#include "widgets/growth/VehiclePanels.h"

class VehiclePropertyCompareUILogic;
class VehicleRemouldUILogic;

namespace {

// A button that opens another screen, if this build has that screen.
template <class T> void AddButtonTo(VehiclePanels& page, VehicleButton button) {
  // The screen classes are only declared here, so the table is asked by type. Without an entry the
  // page gets no button at all, rather than one that leads nowhere.
  if (!ScreenTable::Ins().Find(kScreenType<T>)) return;
  // A button that brings its own way to open keeps it, as remoulding does to ask for its unlock
  // first.
  if (!button.open)
    button.open = [](VehicleUpgradeUILogic& screen) {
      UISubsystem::PushUIPlugin<T>(nullptr, screen.mCurVehicleData());
    };
  page.Button(std::move(button));
}

void OpenRemoulding(VehicleUpgradeUILogic& screen) {
  const auto& vehicle = screen.mCurVehicleData();
  // Which function must be unlocked follows from the vehicle's id, so the answer may differ
  // between vehicles.
  if (UICommon::FunctionUnlockPrompt(int(FunctionOf(RemouldingOf(vehicle->Id())))))
    UISubsystem::PushUIPlugin<VehicleRemouldUILogic>(nullptr, vehicle);
}

}  // namespace

// The garage's own panel and buttons.
void OwnVehiclePanels(VehiclePanels& page) {
  page.Panel<VehicleSubPartUpgradeUILogic>("PartRD");
  page.Button({.name = "AddFightingButton",
               .order = 10,
               .text = "ID_Add_BattleList",
               .shown = [](const AVehicle& vehicle) { return MayBeChanged(vehicle); },
               .on = [](const AVehicle& vehicle) { return vehicle.IsBattleList(); },
               .open = [](VehicleUpgradeUILogic& screen) { screen.OnAddFightList(); }});
  AddButtonTo<VehiclePropertyCompareUILogic>(page, {.name = "CompareButton", .order = 20, .text = "ID_Contrast"});
  AddButtonTo<VehicleRemouldUILogic>(page, {.name = "VsRemouldButton",
                                            .order = 30,
                                            .shown = &AVehicle::VehicleISRemould,
                                            .red = &AVehicle::CanRemould,
                                            .open = &OpenRemoulding,
                                            .caption = &AVehicle::RemouldBtnName});
  page.Button({.name = "ViewButton", .order = 90, .text = "ID_Look", .open = [](VehicleUpgradeUILogic& screen) {
                 screen.View(true);
               }});
}
