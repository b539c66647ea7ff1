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
  mVehicleItem = MakeCell<UserVehicleItemButton>(GetUIGameObject(RootObj, "VehicleItem"));
  mVehicleItem->onClickItemUI = {*this, [this](const VehicleDatas::Vehicle&) { OnPOpOperateUI(); }};
  AddWidgetClickCallback(RootObj, {*this, [this](const Ref<engine::Node>&) {
                                     if (mOpen) OnPOpOperateUI();
                                   }});
}

void FightSelectVehicle::OpenorClose(bool open) {
  mOpen = open;
  UpdateActive("ClosePLayer", !open);
  UpdateActive("DesLabel", open);
  SelectCurVehicleKuang(false);
  ReloadDatas(nullptr);
}

void FightSelectVehicle::ReloadDatas(VehicleDatas::Vehicle vehicle) {
  mTData = std::move(vehicle);
  mVehicleItem->SetActive(bool(mTData));
  UpdateActive("InvitePlayer", mOpen && !mTData);
  if (mTData) mVehicleItem->ReloadDatas(mTData);
}

// ---- TofCSelectVehicleUILogic

void TofCSelectVehicleUILogic::LoadResource() {
  ClosesWith("CancleButton");
  for (std::size_t i = 0; i < mListVehicle.size(); ++i) {
    need(Format("FightVehicleItem{0}", i + 1), mListVehicle[i]);
    mListVehicle[i]->OnPOpOperateUI = {*this, [this, i] { PopSelectVehicleList(i); }};
  }
  mVehicleSeletionLogic = AddSubUI<VehicleSelectionUILogic>("UserVehicleList");
  mVehicleSeletionLogic->OnSelect = {this, &TofCSelectVehicleUILogic::OnClickVehicleItem};
  mVehicleSeletionLogic->OnlyReady();
  mVehicleTypeButton = AddSubUI<NewDVehicleTypeSelectUILogic>("VehicleTypeButton");
  mPages = AddSubUI<ScienePageSelectUILogic>("SkillPageObj");
  need("FightButton").click(this, &TofCSelectVehicleUILogic::OnClickFighting);
}

// Starts without vehicles, and with the first slot selected.
void TofCSelectVehicleUILogic::ShowUI(const Param& param) {
  constexpr float kMostScore = 1000;
  Screen::ShowUI(param);
  const StdClimbingTower* floor = TowerFloor::Selected();
  vehicleNumber = floor ? std::size_t(std::max(1, int(floor->ThewarSlot))) : 1;
  for (std::size_t i = 0; i < mListVehicle.size(); ++i) mListVehicle[i]->OpenorClose(i < vehicleNumber);
  const bool all = FightBar::Restrict(*mVehicleSeletionLogic, std::uint32_t(EMatchMode::EMatchModeClimbingTower));
  mVehicleSeletionLogic->ShowUI({});
  mVehicleSeletionLogic->FilterVehicleByVehicleGradeScore(0, kMostScore);
  all ? mVehicleTypeButton->ShowUI({}) : mVehicleTypeButton->HideUI();
  UpdateScrollViewReposition("ScrollView");
  PopSelectVehicleList(0);
}
void TofCSelectVehicleUILogic::HideUI() {
  mVehicleSeletionLogic->HideUI();
  mPages->HideUI();
  Screen::HideUI();
}

void TofCSelectVehicleUILogic::PopSelectVehicleList(std::size_t place) {
  mCurIndex = place;
  for (std::size_t i = 0; i < mListVehicle.size(); ++i) mListVehicle[i]->SelectCurVehicleKuang(i == place);
  const VehicleDatas::Vehicle vehicle = mListVehicle[place]->ItemDatas();
  mVehicleSeletionLogic->HighlightUserVehicle(vehicle);
  mPages->ShowUI(vehicle ? int(vehicle->VehicleType()) : 0);
}

// Puts the vehicle into the selected slot, unless another slot has it, and selects the next empty slot. The choice of
// skills stays with the vehicle until the player taps a slot.
void TofCSelectVehicleUILogic::OnClickVehicleItem(VehicleDatas::Vehicle vehicle) {
  const auto isIn = [&](const auto& place) { return place->ItemDatas() && place->ItemDatas()->Id() == vehicle->Id(); };
  if (!vehicle) return;
  if (std::ranges::any_of(mListVehicle, isIn))
    return PopSelectVehicleList(mCurIndex);  // the list marks the slot's again
  mListVehicle[mCurIndex]->ReloadDatas(vehicle);
  std::size_t next = mCurIndex;
  for (std::size_t i = 0; i < vehicleNumber && next == mCurIndex; ++i)
    if (!mListVehicle[i]->ItemDatas()) next = i;
  PopSelectVehicleList(next);
  mPages->ShowUI(int(vehicle->VehicleType()));
}

void TofCSelectVehicleUILogic::OnClickFighting() {
  const StdClimbingTower* floor = TowerFloor::Selected();
  if (!floor) return;
  const VehicleDatas::Vehicle main = mListVehicle[0]->ItemDatas();
  if (!main) return UIHelper::ShowToast({.mDesc = L("ID_PleaseSelectVehicle"), .mTime = 0.75f});
  std::vector<std::uint32_t> standby;
  for (std::size_t i = 1; i < mListVehicle.size(); ++i)
    if (const VehicleDatas::Vehicle next = mListVehicle[i]->ItemDatas()) standby.push_back(std::uint32_t(next->Id()));
  constexpr std::uint32_t kAlone = 701;  // StdTeamMode
  DepotStageEvent::SendToServerCreatePvePataAlone(kAlone, std::uint32_t(floor->ID), std::uint32_t(main->Id()), standby);
  WaitingManager::ShowLoadingUI(WaitingManager::LOAD_CLIMBTOWER_CMD_TYPE, WaitingManager::START);
}
