/*
 * Lists vehicles after filtering them by kind, type and score, and passes on the one that is
 * tapped. Whether OnSelect is set decides who holds the choice: with it, this panel remembers the
 * highlighted vehicle; without it, the hall does, and its event reloads the list.
 */
#include "garage/vehicles/screens/VehicleSelectionUILogic.h"

#include "garage/vehicles/screens/NewDVehicleTypeSelectUILogic.h"
#include "lobby/showroom/DepotVehicleDatas.h"

#include <algorithm>
#include <utility>

void VehicleSelectionUILogic::LoadResource() {
  need("Grid", mVehicleItems);
  mVehicleItems.OnNew([this](UserVehicleItemButton& cell) {
    cell.onClickItemUI = {this, &VehicleSelectionUILogic::OnSelectUserVehicle};
  });
}

// ---- what it lists

void VehicleSelectionUILogic::FilterVehicleByVehicleType(std::vector<EVehicleType> types) {
  mTypeList = std::move(types);
  ReloadDatas();
}
void VehicleSelectionUILogic::FilterVehicleByVehicleGradeScore(float min, float max) {
  minScore_ = min, maxScore_ = max;
  ReloadDatas();
}

void VehicleSelectionUILogic::ReloadDatas() {
  // The filters may be set before the widgets are loaded; their values are kept for a later
  // reload.
  if (!IsInitUI()) return;
  auto list = AVehicleHelper::FilterVehicleBySelectType(VehicleKind::Ins().chosen, mTypeList);
  // A maximum of 0 turns off both bounds. With 100 and 200, scores of 100 and 200 stay and 201
  // goes.
  if (maxScore_ > 0)
    std::erase_if(list, [this](const auto& vehicle) {
      return vehicle->GradeScore() < minScore_ || vehicle->GradeScore() > maxScore_;
    });
  const auto picked = OnSelect ? highlighted_ : DepotVehicleDatas::Ins().GetSelectedUserVehicle();
  // At first the picked one is in sight, among its neighbours.
  const WrapReload atPicked{.startIndex = std::max(0, int(std::ranges::find(list, picked) - list.begin()) - 2)};
  // Scrolls once, at the first reload that has a picked vehicle; later ones keep the player's
  // place. Index 7 starts the list at 5, and index 1 at 0. Without a picked one placed_ stays
  // false, so the scroll is still to come.
  const WrapReload place = std::exchange(placed_, placed_ || picked) || !picked ? kKeepPlace : atPicked;
  mVehicleItems.Show(std::move(list), [picked](UserVehicleItemButton& cell, const VehicleDatas::Vehicle& vehicle) {
    cell.ReloadDatas(vehicle);
    cell.SetHighlight(vehicle == picked);
  }, place);
}

// ---- while it is shown

void VehicleSelectionUILogic::ShowUI(const Param& param) {
  Screen::ShowUI(param);
  Listen(VehicleKind::Ins().OnChange, &VehicleSelectionUILogic::ReloadDatas);
  Listen(DepotVehicleDatas::Ins().OnSelect, &VehicleSelectionUILogic::ReloadDatas);
  VehicleEvents& events = VehicleEvents::Ins();
  for (auto* event : {&events.OnReceiveAddVhicle, &events.OnReceiveDelVhicle, &events.OnReceiveUpdateVehicle})
    Listen(*event, &VehicleSelectionUILogic::OnVehicle);
  for (auto* event : {&events.OnReceiveUseingVehicle, &events.OnReceiveVehicleTimeout, &events.OnReceiveVehicleList})
    Listen(*event, &VehicleSelectionUILogic::ReloadDatas);
}

// The hall is never empty behind the list: also after a battle, or when the vehicle there was taken away.
void VehicleSelectionUILogic::OnUpdate(float) { DepotVehicleDatas::Ins().GetCurDepotVehicle(); }

void VehicleSelectionUILogic::HighlightUserVehicle(const VehicleDatas::Vehicle& vehicle) {
  highlighted_ = vehicle;
  // The test for null keeps a cell without a vehicle from matching "none" and lighting up.
  mVehicleItems.Each([&](UserVehicleItemButton& cell, int) { cell.SetHighlight(vehicle && cell.ItemDatas() == vehicle); });
}

void VehicleSelectionUILogic::OnSelectUserVehicle(VehicleDatas::Vehicle vehicle) {
  if (!OnSelect) return DepotVehicleDatas::Ins().SelectUserVehicle(vehicle);
  // The highlight follows the callback, so the tapped vehicle has the last word even if the
  // callback highlights another.
  OnSelect(vehicle);
  HighlightUserVehicle(vehicle);
}
