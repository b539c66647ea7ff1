#include "garage/recycling/VehicleDestoryUILogic.h"

#include "base/Format.h"
#include "garage/vehicles/screens/VehicleUpgradeUILogic.h"
#include "rules/garage/VehicleReturns.h"
#include "state/garage/promotion/VehicleRDPromotionDataManager.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

#include <algorithm>

using namespace PROTO_VEHICLE;

void VehicleDestoryUILogic::LoadResource() {
  ClosesWith("CloseButton");
  need("ItemGrid", mListItemUI);
  need("RecycleBtn").text("ID_VehicleRecycle").click(this, &VehicleDestoryUILogic::OnRecycleUI);
  need("DestoryBtn").text("ID_Disassemble").click(this, &VehicleDestoryUILogic::OnDestoryUI);
  need("BreakButton").click(this, &VehicleDestoryUILogic::OnBreak);
  mAnswer.Holds(Find<engine::Node>("BreakButton"));
  mReadingTime.Blocks(Find<engine::Button>("BreakButton"), Find<engine::Label>("protectLabel"));
}

void VehicleDestoryUILogic::ShowUI(const Param& param) {
  if (const auto vehicle = param.As<AVehicle>()) {
    mData = vehicle;
    mcurType = mData->CurRank < 2 && mData->VehicleData()->can_break ? DestoryType::Destory : DestoryType::Recycle;
  }
  if (!mData) return;
  constexpr int kReadingTime = 5;  // s
  mReadingTime.Begin(kReadingTime);
  Screen::ShowUI(param);
  Listen(VehicleEvents::Ins().OnReceiveDelVhicle, &VehicleDestoryUILogic::OnReceiveDeleteVe);
  Listen(VehicleEvents::Ins().OnUpdated, &VehicleDestoryUILogic::OnReceiveUpdate);
  Listen(VehicleEvents::Ins().OnReceiveVehicleList, &VehicleDestoryUILogic::OnReconnected);
}

void VehicleDestoryUILogic::ReloadDatas() {
  if (!mData) return;
  const bool breaks = mcurType == DestoryType::Destory;
  UpdateLabel("TitleLabel", L(breaks ? "ID_VechileDestoryTitle" : "ID_VechileRecycleTitle"));
  std::string info =
      Format(L(breaks ? "ID_SureDestoryVehicle" : "ID_SureRecycleVehicle"), L(mData->VehicleData()->name));
  const VehicleRDPromotionDataManager& promotions = VehicleRDPromotionDataManager::Ins();
  if (breaks && promotions.HasTaskReward(*mData)) {
    info += "\n" + L("ID_Promote_UnclaimedTip");
  } else if (breaks && promotions.VehiclePromotionState(*mData) == EPromotionState::E_CanPromotion) {
    if (const auto* next = Promotions::NextOf(*Promotions::StepOf(mData->Id())))
      info += "\n" + Format(L("ID_Promote_DestoryTip"), L(GetMetaData<StdVehicle>(next->vchicleid)->name));
  }
  UpdateLabel("ModeinfoLabel", info);
  UpdateLabel("BreakButton", L(breaks ? "ID_SureDestory" : "ID_SureRecycle"));
  UpdateEnabled(Find<engine::Button>("RecycleBtn"), breaks);
  UpdateEnabled(Find<engine::Button>("DestoryBtn"), !breaks);
  UpdateActive("Modes", mData->VehicleData()->can_break);  // otherwise there is nothing to choose
  Items returns = VehicleReturns(mData->Setup(), breaks);
  std::ranges::stable_sort(returns, std::greater(), [](const ItemCount& one) {
    const auto* item = GetMetaData<StdItem>(one.id);
    return item ? item->item_quality : 0;
  });
  mListItemUI.Show(std::move(returns), &PublicItemUI::ShowReward);
}

void VehicleDestoryUILogic::OnRecycleUI() {
  if (mData->CurRank < 2) return UIHelper::ShowToast({.mDesc = L("ID_RecyleVehicleRankTips")});
  mcurType = DestoryType::Recycle;
  ReloadDatas();
}

void VehicleDestoryUILogic::OnDestoryUI() {
  mcurType = DestoryType::Destory;
  ReloadDatas();
}

void VehicleDestoryUILogic::OnBreak() {
  if (!mReadingTime.IsOver()) return;
  SoundReplace::PlayUISound("点击拆解");
  const auto id = std::uint32_t(mData->Id());
  if (mcurType == DestoryType::Recycle) {
    mAnswer.Send(TCM_VEHICLE_RESET{.VehicleStdID = id});
    return;
  }
  if (mData->IsBattleList() && VehicleDatas::Ins().GetLastingVehicleBattleNum() < 2)
    return UIHelper::ShowToast({.mDesc = L("ID_LastVehicleBreak")});
  mAnswer.Send(TCM_VEHICLE_BREAK{.VehicleStdID = id, .Select = 1});
}

void VehicleDestoryUILogic::OnReceiveDeleteVe(std::uint32_t id) {
  if (!mData || id != std::uint32_t(mData->Id())) return;
  UIHelper::ShowToast({.mDesc = L("ID_Dismantle_Vehicle_Ok_Tip")});
  UISubsystem::CloseUI(UISubsystem::GetUI<VehicleUpgradeUILogic>());  // the vehicle that it shows is gone
}

void VehicleDestoryUILogic::OnReceiveUpdate(const VehicleUpdate& update) {
  if (!mData || update.id != std::uint32_t(mData->Id()) || update.reason != UPDATE_RESET) return;
  UIHelper::ShowToast({.mDesc = L("ID_Recyle_Vehicle_Ok_Tip")});
  if (OnCloseUI) OnCloseUI({});
}

bool VehicleDestoryUILogic::IsOutdated() const {
  return mData && (!mData->IsOwn() || (mcurType == DestoryType::Recycle && mData->CurRank < 2));
}

// The answer may have been lost with the connection.
void VehicleDestoryUILogic::OnReconnected() {
  if (!IsOutdated()) return ReloadDatas();
  const auto id = std::uint32_t(mData->Id());
  mData->IsOwn() ? OnReceiveUpdate({.id = id, .reason = UPDATE_RESET}) : OnReceiveDeleteVe(id);
}
