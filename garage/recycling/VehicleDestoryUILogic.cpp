/*
 * Lets the player reset a vehicle or break it down, after showing what they get back. ShowUI picks
 * the mode in curType_, the two mode buttons change it, and ReloadDatas draws texts and returns
 * for it. OnBreak only sends the request; the panel reacts when the server's answer arrives as a
 * deletion or an update of this vehicle. After a reconnection the vehicle's state stands in for an
 * answer that may be lost.
 */
#include "garage/recycling/VehicleDestoryUILogic.h"

#include "base/Format.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "rules/economy/BestFirst.h"
#include "rules/garage/VehicleReturns.h"
#include "state/garage/promotion/VehicleRDPromotionDataManager.h"
#include "state/garage/vehicles/SelectedVehicle.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

using namespace PROTO_VEHICLE;

void VehicleDestoryUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ItemGrid", listItemUI_);
  need("RecycleBtn").text("ID_VehicleRecycle").click(this, &VehicleDestoryUILogic::OnRecycleUI);
  need("DestoryBtn").text("ID_Disassemble").click(this, &VehicleDestoryUILogic::OnDestoryUI);
  need("BreakButton").click(this, &VehicleDestoryUILogic::OnBreak);
  answer_.Holds(Find<engine::Node>("BreakButton"));
  readingTime_.Blocks(Find<engine::Button>("BreakButton"), Find<engine::Label>("protectLabel"));
}

void VehicleDestoryUILogic::ShowUI(const Param& param) {
  if (const auto vehicle = param.As<AVehicle>()) {
    data_ = vehicle;
    // Breaking down is preselected only for a breakable vehicle at rank 1, which has no ranks to
    // reset. At rank 5 the panel starts with the reset, even if can_break is set.
    curType_ = data_->CurRank < 2 && data_->VehicleData()->can_break ? DestoryType::Destory : DestoryType::Recycle;
  }
  // With neither a parameter nor a vehicle from before, the panel isn't shown and listens to
  // nothing.
  if (!data_) return;
  constexpr int kReadingTime = 5;  // s
  readingTime_.Begin(kReadingTime);
  Screen::ShowUI(param);
  Listen(VehicleEvents::Ins().OnReceiveDelVhicle, &VehicleDestoryUILogic::OnReceiveDeleteVe);
  Listen(VehicleEvents::Ins().OnUpdated, &VehicleDestoryUILogic::OnReceiveUpdate);
  Listen(VehicleEvents::Ins().OnReceiveVehicleList, &VehicleDestoryUILogic::OnReconnected);
}

void VehicleDestoryUILogic::ReloadDatas() {
  if (!data_) return;
  const bool breaks = curType_ == DestoryType::Destory;
  UpdateLabel("TitleLabel", L(breaks ? "ID_VechileDestoryTitle" : "ID_VechileRecycleTitle"));
  std::string info =
      Format(L(breaks ? "ID_SureDestoryVehicle" : "ID_SureRecycleVehicle"), L(data_->VehicleData()->name));
  const VehicleRDPromotionDataManager& promotions = VehicleRDPromotionDataManager::Ins();
  // A reward still to be claimed is mentioned first; the lost chance of promotion is named only if
  // there is none.
  if (breaks && promotions.HasTaskReward(*data_)) {
    info += "\n" + L("ID_Promote_UnclaimedTip");
  } else if (breaks && promotions.VehiclePromotionState(*data_) == EPromotionState::E_CanPromotion) {
    // StepOf can be dereferenced here because E_CanPromotion is given only to vehicles with a
    // step.
    if (const auto* next = Promotions::NextOf(*Promotions::StepOf(data_->Id())))
      info += "\n" + Format(L("ID_Promote_DestoryTip"), L(GetMetaData<StdVehicle>(next->vchicleid)->name));
  }
  UpdateLabel("ModeinfoLabel", info);
  UpdateLabel("BreakButton", L(breaks ? "ID_SureDestory" : "ID_SureRecycle"));
  // The button of the mode in use is disabled, so only the other one can be chosen.
  UpdateEnabled(Find<engine::Button>("RecycleBtn"), breaks);
  UpdateEnabled(Find<engine::Button>("DestoryBtn"), !breaks);
  UpdateActive("Modes", data_->VehicleData()->can_break);  // otherwise there is nothing to choose
  // The returns depend on the mode, so they are worked out again at each switch.
  listItemUI_.Show(BestFirst(VehicleReturns(data_->Setup(), breaks)), &PublicItemUI::ShowReward);
}

void VehicleDestoryUILogic::OnRecycleUI() {
  // Rank 1 is the lowest, so there is nothing to reset; the mode stays as it is.
  if (data_->CurRank < 2) return UIHelper::ShowToast({.mDesc = L("ID_RecyleVehicleRankTips")});
  curType_ = DestoryType::Recycle;
  ReloadDatas();
}

void VehicleDestoryUILogic::OnDestoryUI() {
  // Needs no check of its own, since ReloadDatas hides both mode buttons if the vehicle can't be
  // broken down.
  curType_ = DestoryType::Destory;
  ReloadDatas();
}

void VehicleDestoryUILogic::OnBreak() {
  if (!readingTime_.IsOver()) return;
  SoundReplace::PlayUISound("点击拆解");
  const auto id = std::uint32_t(data_->Id());
  // A reset leaves the vehicle with the player, so the check for the last battle vehicle below
  // concerns only breaking down.
  if (curType_ == DestoryType::Recycle) {
    answer_.Send(TCM_VEHICLE_RESET{.VehicleStdID = id});
    return;
  }
  // With one battle vehicle left the request is refused here; with two it is sent.
  if (data_->IsBattleList() && VehicleDatas::Ins().GetLastingVehicleBattleNum() < 2)
    return UIHelper::ShowToast({.mDesc = L("ID_LastVehicleBreak")});
  answer_.Send(TCM_VEHICLE_BREAK{.VehicleStdID = id, .Select = 1});
}

void VehicleDestoryUILogic::OnReceiveDeleteVe(std::uint32_t id) {
  // The event comes for any deleted vehicle; others don't concern this panel.
  if (!data_ || id != std::uint32_t(data_->Id())) return;
  UIHelper::ShowToast({.mDesc = L("ID_Dismantle_Vehicle_Ok_Tip")});
  UISubsystem::CloseUI(UISubsystem::GetUI<VehicleUpgradeUILogic>());  // the vehicle that it shows is gone
}

void VehicleDestoryUILogic::OnReceiveUpdate(const VehicleUpdate& update) {
  if (!data_ || update.id != std::uint32_t(data_->Id())) return;
  // Updates also come for other reasons. One without the reset reason counts only if the vehicle's
  // state shows that the request was carried out.
  if (update.reason != UPDATE_RESET && !IsOutdated()) return;  // not every server gives the reason
  UIHelper::ShowToast({.mDesc = L("ID_Recyle_Vehicle_Ok_Tip")});
  // The selection is dropped only if it is this vehicle; another choice of the player stays.
  if (SelectedVehicle::Ins().Get() == data_) SelectedVehicle::Ins().Forget();  // others are better now
  if (OnCloseUI) OnCloseUI({});
}

bool VehicleDestoryUILogic::IsOutdated() const {
  // No longer owned means broken down; back at rank 1 in reset mode means reset. In the other mode
  // rank 1 says nothing, as the vehicle may have been there from the start.
  return data_ && (!data_->IsOwn() || (curType_ == DestoryType::Recycle && data_->CurRank < 2));
}

// The answer may have been lost with the connection.
void VehicleDestoryUILogic::OnReconnected() {
  // If nothing has happened, the panel is just drawn again. Otherwise the missing answer is
  // replayed: as a reset if the player still owns the vehicle, else as a deletion.
  if (!IsOutdated()) return ReloadDatas();
  const auto id = std::uint32_t(data_->Id());
  data_->IsOwn() ? OnReceiveUpdate({.id = id, .reason = UPDATE_RESET}) : OnReceiveDeleteVe(id);
}
