#include "lobby/vehicles/VehicleSelectionUILogic.h"

#include "base/Clock.h"
#include "base/Format.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "lobby/vehicles/NewDVehicleTypeSelectUILogic.h"
#include "net/session/NetSubsystem.h"
#include "rules/garage/VehicleWays.h"
#include "state/garage/vehicles/Improvement.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "state/garage/vehicles/VehicleWaits.h"
#include "state/lobby/unlock/FunctionUnlockManager.h"
#include "tables/rows_vehicle.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/lists/InSight.h"
#include "widgets/UIHelper.h"
#include "widgets/jumps/UICommon.h"

#include <algorithm>
#include <utility>

class VehicleUpgradeUILogic;

void VehicleSelectionUILogic::LoadResource() {
  need("Grid", vehicleItems_);
  vehicleItems_.OnNew([this](UserVehicleItemButton& cell) {
    cell.onClickItemUI = {this, &VehicleSelectionUILogic::OnSelectUserVehicle};
  });
}

// ---- filters

void VehicleSelectionUILogic::FilterVehicleByVehicleType(std::vector<EVehicleType> types) {
  typeList_ = std::move(types);
  ReloadDatas();
}
void VehicleSelectionUILogic::FilterVehicleByVehicleGradeScore(float min, float max) {
  minScore_ = min;
  maxScore_ = max;
  ReloadDatas();
}

void VehicleSelectionUILogic::ReloadDatas() {
  if (!IsInitUI()) return;
  const auto kind = allKinds_ ? DepotVehicleSelectType::ID_ALL : VehicleKind::Ins().chosen;
  auto list = AVehicleHelper::FilterVehicleBySelectType(kind, typeList_);
  if (maxScore_ > 0)
    std::erase_if(list, [this](const auto& vehicle) {
      return vehicle->GradeScore() < minScore_ || vehicle->GradeScore() > maxScore_;
    });
  if (onlyReady_)
    std::erase_if(list, [](const auto& vehicle) { return vehicle->VehicleUseing || vehicle->VehicleTimeOut; });
  UpdateActive("EmptyLabel", list.empty());
  UpdateLabel("EmptyLabel", L(kind == DepotVehicleSelectType::ID_ALL ? "ID_NoVehicleFits" : "ID_NoVehicleHere"));
  const auto picked = OnSelect ? highlighted_ : SelectedVehicle::Ins().Get();
  // The first time, and when another kind is chosen, the list scrolls to the selected vehicle.
  const bool opens = !std::exchange(placed_, placed_ || picked) && picked;
  const WrapReload place = opens ? InSight(vehicleItems_.List(), list, picked) : kKeepPlace;
  // So it does for one that was selected elsewhere, such as a vehicle that the player has just rented.
  const bool elsewhere = !OnSelect && std::exchange(seen_, picked) != picked;
  const auto index = std::ranges::find(list, picked) - list.begin();
  vehicleItems_.Show(
      std::move(list),
      [picked](UserVehicleItemButton& cell, const VehicleDatas::Vehicle& vehicle) {
        cell.ReloadDatas(vehicle);
        cell.SetHighlight(vehicle == picked);
      },
      place);
  if (elsewhere) BringIntoSight(vehicleItems_.List(), index);
}

void VehicleSelectionUILogic::OnKind() {
  placed_ = false;
  ReloadDatas();
}

// ---- updates

void VehicleSelectionUILogic::ShowUI(const Param& param) {
  if (!GetRootOwner()->IsCovered()) placed_ = false;
  Screen::ShowUI(param);
  Listen(VehicleKind::Ins().OnChange, &VehicleSelectionUILogic::OnKind);
  Listen(SelectedVehicle::Ins().changed, &VehicleSelectionUILogic::ReloadDatas);
  VehicleEvents& events = VehicleEvents::Ins();
  for (auto* event : {&events.OnReceiveAddVhicle, &events.OnReceiveDelVhicle, &events.OnReceiveUpdateVehicle})
    Listen(*event, &VehicleSelectionUILogic::OnVehicle);
  for (auto* event : {&events.OnReceiveUseingVehicle, &events.OnReceiveVehicleTimeout})
    Listen(*event, &VehicleSelectionUILogic::ReloadDatas);
  for (VoidFunctionCallback* event : ImprovementEvents()) Listen(*event, &VehicleSelectionUILogic::ReloadDatas);
  Listen(FunctionUnlocks::Ins().UnlockCompleteHandler, &VehicleSelectionUILogic::ReloadDatas);  // such as rebuilding
  for (auto* event : {&VehicleRDPromotionDataManager::Ins().tasks.changed, &VehicleStudyEvents::Ins().OnTasksChanged})
    Listen(*event, &VehicleSelectionUILogic::ReloadDatas);
}

// The hall must never be empty behind the list, for example after a battle, or when its vehicle was taken away.
void VehicleSelectionUILogic::OnUpdate(float) {
  DepotVehicleDatas::Ins().GetCurDepotVehicle();  // creates the selected vehicle if the hall is empty
  if (Clock::Now() < timesAt_ + 1) return;
  timesAt_ = Clock::Now();
  vehicleItems_.Each([](UserVehicleItemButton& cell, int) { cell.UpdateLimitVehicleTime(); });
}

void VehicleSelectionUILogic::HighlightUserVehicle(const VehicleDatas::Vehicle& vehicle) {
  highlighted_ = vehicle;
  vehicleItems_.Each(
      [&](UserVehicleItemButton& cell, int) { cell.SetHighlight(vehicle && cell.ItemDatas() == vehicle); });
}

void VehicleSelectionUILogic::OnSelectUserVehicle(VehicleDatas::Vehicle vehicle) {
  if (!OnSelect) {
    if (vehicle->VehicleTimeOut) return OfferToKeep(*vehicle);
    seen_ = vehicle;
    return DepotVehicleDatas::Ins().SelectUserVehicle(vehicle);
  }
  placed_ = true;  // the player sees it
  HighlightUserVehicle(vehicle);
  OnSelect(vehicle);  // may highlight another one
}

// The time of a lent vehicle is over, and it is given back whatever the player answers. Its fight_convert_id is the ID
// of the vehicle that players can own permanently.
void VehicleSelectionUILogic::OfferToKeep(const AVehicle& lent) {
  const auto giveBack = [id = std::uint32_t(lent.Id())] {
    NetSubsystem::Send(PROTO_VEHICLE::TCM_VEHICLE_DELETE{.VehicleStdID = id});
  };
  const auto lasting = VehicleDatas::Ins().Of(std::uint32_t(lent.VehicleData()->fight_convert_id));
  if (lasting && lasting->IsOwn()) {  // the player has got it during the trial
    giveBack();
    if (lasting->IsBattleList()) DepotVehicleDatas::Ins().SelectUserVehicle(lasting);
    return;
  }
  const std::string name = L(lasting ? lasting->VehicleData()->name : lent.VehicleData()->name);
  UIHelper::PushDialog({.Desc = Format(L("ID_TipsOutPopTip"), name, name),
                        .OKStr = L("ID_OK"),
                        .OKCallback =
                            [giveBack, lasting] {
                              giveBack();
                              if (!lasting || lasting->IsOwn()) return;
                              // Those that are neither sold nor researched come from another screen.
                              const StdVehicle& row = *lasting->VehicleData();
                              if (WayOf(row) == VehicleWay::Made && row.function_id)
                                return UICommon::ShowQuickUI({QuickUIType(row.function_id)});
                              UISubsystem::PushUIPlugin<VehicleUpgradeUILogic>(nullptr, lasting);
                            },
                        .CancelStr = L("ID_Cancel"),
                        .CancelCallback = giveBack});
}
