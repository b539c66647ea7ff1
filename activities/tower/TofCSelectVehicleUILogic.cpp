/*
 * Lets the player fill the slots for a tower fight and starts it. FightSelectVehicle is one slot,
 * which reports taps to the screen; the screen then makes it the current slot. A vehicle picked in
 * the list goes into the current slot, and the selection moves on to an empty one. The choice is
 * kept in the slots alone, and each opening clears them. The first slot gives the main vehicle,
 * the others the standby ones.
 */
#include "activities/tower/TofCSelectVehicleUILogic.h"

#include "base/Format.h"
#include "crew/science/screens/ScienePageSelectUILogic.h"
#include "lobby/vehicles/NewDVehicleTypeSelectUILogic.h"
#include "match/FightBar.h"
#include "net/wait/WaitingManager.h"
#include "state/activities/tower/TowerFloor.h"
#include "state/match/MatchRequests.h"
#include "tables/rows_activity.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>
#include <vector>

// ---- FightSelectVehicle: one slot

void FightSelectVehicle::LoadUI() {
  vehicleItem_ = MakeCell<UserVehicleItemButton>(GetUIGameObject(RootObj, "VehicleItem"));
  // The vehicle's cell takes its own taps, so it needs the callback as well as the root. It can
  // skip the test of open_, since OpenorClose empties the slot and hides the cell.
  vehicleItem_->onClickItemUI = {*this, [this](const VehicleDatas::Vehicle&) { OnPOpOperateUI(); }};
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) {
                                     if (open_) OnPOpOperateUI();
                                   }});
}

void FightSelectVehicle::OpenorClose(bool open) {
  // Set before ReloadDatas, which reads it to decide whether the empty slot invites a choice. The
  // call also throws out the slot's vehicle, so it is no way to open a slot that should keep one.
  open_ = open;
  UpdateActive("ClosePLayer", !open);
  UpdateActive("DesLabel", open);
  SelectCurVehicleKuang(false);
  ReloadDatas(nullptr);
}

void FightSelectVehicle::ReloadDatas(VehicleDatas::Vehicle vehicle) {
  mTData = std::move(vehicle);
  vehicleItem_->SetActive(bool(mTData));
  UpdateActive("InvitePlayer", open_ && !mTData);
  if (mTData) vehicleItem_->ReloadDatas(mTData);
}

// ---- TofCSelectVehicleUILogic

void TofCSelectVehicleUILogic::LoadResource() {
  ClosesWith("CancleButton");
  for (std::size_t i = 0; i < listVehicle_.size(); ++i) {
    need(Format("FightVehicleItem{0}", i + 1), listVehicle_[i]);
    listVehicle_[i]->OnPOpOperateUI = {*this, [this, i] { PopSelectVehicleList(i); }};
  }
  vehicleSelectionLogic_ = AddSubUI<VehicleSelectionUILogic>("UserVehicleList");
  vehicleSelectionLogic_->OnSelect = {this, &TofCSelectVehicleUILogic::OnClickVehicleItem};
  vehicleSelectionLogic_->OnlyReady();
  vehicleTypeButton_ = AddSubUI<NewDVehicleTypeSelectUILogic>("VehicleTypeButton");
  pages_ = AddSubUI<ScienePageSelectUILogic>("SkillPageObj");
  need("FightButton").click(this, &TofCSelectVehicleUILogic::OnClickFighting);
}

// Starts without vehicles, and with the first slot selected.
void TofCSelectVehicleUILogic::ShowUI(const Param& param) {
  constexpr float kMostScore = 1000;
  Screen::ShowUI(param);
  const StdClimbingTower* floor = TowerFloor::Selected();
  // At least one slot is open, even without a floor or with a ThewarSlot of 0. A value of 2 opens
  // the indexes 0 and 1.
  vehicleNumber_ = floor ? std::size_t(std::max(1, int(floor->ThewarSlot))) : 1;
  for (std::size_t i = 0; i < listVehicle_.size(); ++i) listVehicle_[i]->OpenorClose(i < vehicleNumber_);
  // Comes before the list is shown. The button for vehicle types appears only if this returns
  // true.
  const bool all = FightBar::Restrict(*vehicleSelectionLogic_, std::uint32_t(EMatchMode::EMatchModeClimbingTower));
  vehicleSelectionLogic_->ShowUI({});
  vehicleSelectionLogic_->FilterVehicleByVehicleGradeScore(0, kMostScore);
  all ? vehicleTypeButton_->ShowUI({}) : vehicleTypeButton_->HideUI();
  UpdateScrollViewReposition("ScrollView");
  // Has to follow OpenorClose, which takes the frame off each slot and empties it.
  PopSelectVehicleList(0);
}
void TofCSelectVehicleUILogic::HideUI() {
  vehicleSelectionLogic_->HideUI();
  pages_->HideUI();
  Screen::HideUI();
}

void TofCSelectVehicleUILogic::PopSelectVehicleList(std::size_t place) {
  curIndex_ = place;
  for (std::size_t i = 0; i < listVehicle_.size(); ++i) listVehicle_[i]->SelectCurVehicleKuang(i == place);
  // Null for an empty slot, for which the skill pages get type 0.
  const VehicleDatas::Vehicle vehicle = listVehicle_[place]->ItemDatas();
  vehicleSelectionLogic_->HighlightUserVehicle(vehicle);
  pages_->ShowUI(vehicle ? int(vehicle->VehicleType()) : 0);
}

// Puts the vehicle into the selected slot, unless another slot has it, and selects the next empty slot. The choice of
// skills stays with the vehicle until the player taps a slot.
void TofCSelectVehicleUILogic::OnClickVehicleItem(VehicleDatas::Vehicle vehicle) {
  // Reads the vehicle's id, so it may run only after the null test below.
  const auto isIn = [&](const auto& place) { return place->ItemDatas() && place->ItemDatas()->Id() == vehicle->Id(); };
  if (!vehicle) return;
  if (std::ranges::any_of(listVehicle_, isIn))
    return PopSelectVehicleList(curIndex_);  // the list marks the slot's again
  listVehicle_[curIndex_]->ReloadDatas(vehicle);
  // The current slot has just been filled, so it can't be found as empty, and its index can mean
  // that none is found yet. With slots 0 to 2 open and only 0 filled, next becomes 1 and the loop
  // stops. If all are full, the selection stays where it is.
  std::size_t next = curIndex_;
  for (std::size_t i = 0; i < vehicleNumber_ && next == curIndex_; ++i)
    if (!listVehicle_[i]->ItemDatas()) next = i;
  PopSelectVehicleList(next);
  // PopSelectVehicleList has just set the pages for the next slot, which is often empty, so they
  // are set back to the chosen vehicle here.
  pages_->ShowUI(int(vehicle->VehicleType()));
}

void TofCSelectVehicleUILogic::OnClickFighting() {
  const StdClimbingTower* floor = TowerFloor::Selected();
  if (!floor) return;
  const VehicleDatas::Vehicle main = listVehicle_[0]->ItemDatas();
  // The first slot must be filled, even if another one has a vehicle.
  if (!main) return UIHelper::ShowToast({.mDesc = L("ID_PleaseSelectVehicle"), .mTime = 0.75f});
  std::vector<std::uint32_t> standby;
  // Empty slots are left out, so a position in this list doesn't tell the slot: with only indexes
  // 0 and 2 filled, it holds one id, that of slot 2.
  for (std::size_t i = 1; i < listVehicle_.size(); ++i)
    if (const VehicleDatas::Vehicle next = listVehicle_[i]->ItemDatas()) standby.push_back(std::uint32_t(next->Id()));
  constexpr std::uint32_t kAlone = 701;  // StdTeamMode
  DepotStageEvent::SendToServerCreatePvePataAlone(kAlone, std::uint32_t(floor->ID), std::uint32_t(main->Id()), standby);
  WaitingManager::ShowLoadingUI(WaitingManager::LOAD_CLIMBTOWER_CMD_TYPE, WaitingManager::START);
}
