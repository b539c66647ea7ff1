#include "match/melee/MeleeFightUILogic.h"

#include "base/Format.h"
#include "lobby/showroom/DepotVehicleDatas.h"
#include "match/MatchDatas.h"
#include "match/MatchRequests.h"
#include "match/melee/MeleeRankPanels.h"
#include "match/pve/PVEDataManager.h"
#include "match/pve/PveDrops.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_match.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UIHelper.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Vehicles.h"

#include <algorithm>

class BuyEnergyUILogic;

namespace {
constexpr engine::Color kRed{1, 0.3f, 0.25f, 1}, kWhite{1, 1, 1, 1};
}

void LimitVehicleItem::ReloadDatas(std::uint32_t type) {
  UpdateLabel("VehicleLimitLabel", L(Format("ID_VehicleType_{0}", type)));
  UpdateSprite("VehicleLimitType", UICommonUtil::GetVehicleType(int(type)));
}

void MeleeFightUILogic::LoadResource() {
  ClosesWith("BackButton", &MeleeFightUILogic::OnClickCloseButton);
  need("HelpBtn").click(this, &MeleeFightUILogic::OnClickHelpButton);
  need("TimeIcon").click(this, &MeleeFightUILogic::OnClickTimeIconButton);
  need("BotLeftbgSprite").click(this, &MeleeFightUILogic::OnStarMatch);
  need("VehicleLimitGrid", mLimitVehicleItems);
  need("RewardScrollView", mDrops);
  mPanels = {AddSubUI<MeleeFightRankDetailUILogic>("RankDetailPanel"),
             AddSubUI<MeleeFightRankRewardRewardUILogic>("RankRewardPanel"),
             AddSubUI<MeleeFightJoinRewardUILogic>("JoinRewardPanel")};
  mPicker = AddSubUI<VehicleSelectionUILogic>("VehiclePicker");
  mPicker->OnSelect = {this, &MeleeFightUILogic::OnSelectVehicle};
  InitTab();
}

void MeleeFightUILogic::InitTab() {
  mRankTabUILogic.Init(Find<engine::Node>("RankTitleTab"));
  mRankTabUILogic.OnClickTabCallBack = {this, &MeleeFightUILogic::ClickTabCallBack};
  std::vector<CommonTabUILogic::Entry> tabs;
  for (int i = 0; i < int(mPanels.size()); ++i)
    tabs.push_back(std::make_shared<CommonTabData>(
        CommonTabData{.TabIndex = i, .TabName = L(Format("ID_MeleeFightRankTab_{0}", i))}));
  mRankTabUILogic.LoadGrid(std::move(tabs));
}

void MeleeFightUILogic::ShowUI(const Param& param) {
  if (param) mPveModeid = DataAs<std::uint32_t>(param);
  Listen(PVEDataManager::Ins().OnChange, &MeleeFightUILogic::ReloadDatas);
  if (!mSelectVehicle) mSelectVehicle = FromTheHall();
  Screen::ShowUI(param);
  ShowPicker(false);
  mRankTabUILogic.OnClickTabByIndex(0);
}

void MeleeFightUILogic::HideUI() {
  Unlisten(PVEDataManager::Ins().OnChange, &MeleeFightUILogic::ReloadDatas);
  PopAllUI();
  ShowPicker(false);
  Screen::HideUI();
}

void MeleeFightUILogic::ReloadDatas() {
  UpdateLabel("UI_HaveTimesLabel", std::to_string(PVEDataManager::Ins().GetPveSurplusTimes(mPveModeid)));
  SetVehicleLimitDes();
  SetSelectVehicle();
  const StdPveMode* mode = Mode();
  if (!mode) return;
  UpdateLabel("UI_BattleTitleLabel", L(mode->name));
  UpdateLabel("UI_BaLaLabel", L(mode->desc));
  UpdateTexture("UI_MapTexture", GamePathHelper::GetPveBgTexturePath(mode->sbg));
  mDrops->RefreshRewardItemInfo(PveDrops(mode->Difficulty1Drop));
  const auto* team = PVEDataManager::GetTeamModeDataByBattleModeAndDiff(mPveModeid, 1);
  UpdateActive("Cost", team && team->Cost_Energy > 0);
  if (team) UpdateLabel(Find<engine::Label>("UI_CostNumLabel"), std::to_string(team->Cost_Energy), MedalsisEngouh() ? kWhite : kRed);
}

const StdPveMode* MeleeFightUILogic::Mode() const { return GetMetaData<StdPveMode>(mPveModeid); }

bool MeleeFightUILogic::MedalsisEngouh() const {
  const auto* team = PVEDataManager::GetTeamModeDataByBattleModeAndDiff(mPveModeid, 1);
  return !team || std::int64_t(GlobalDatas::Datas().Medals) >= team->Cost_Energy;
}

void MeleeFightUILogic::ClickTabCallBack(std::shared_ptr<CommonTabData> tab) {
  PopAllUI();
  PushUIBase(mPanels[std::size_t(tab->TabIndex)]);
}

// ---- in what

void MeleeFightUILogic::SetVehicleLimitDes() {
  std::vector<std::uint32_t> types;
  if (const auto* today = PVEDataManager::Ins().GetDayModeByBattleMode(mPveModeid))
    types.assign(today->VehicleLimit.begin(), today->VehicleLimit.end());
  std::vector<EVehicleType> kinds;
  for (const std::uint32_t type : types) kinds.push_back(EVehicleType(type));
  mPicker->FilterVehicleByVehicleType(std::move(kinds));
  UpdateActive("Limits", !types.empty());
  mLimitVehicleItems.Show(std::move(types), &LimitVehicleItem::ReloadDatas);
}

VehicleDatas::Vehicle MeleeFightUILogic::FromTheHall() const {
  const auto vehicle = DepotVehicleDatas::Ins().GetSelectedUserVehicle();
  const auto* today = PVEDataManager::Ins().GetDayModeByBattleMode(mPveModeid);
  const bool admitted = vehicle && (!today || today->VehicleLimit.empty() ||
                                    std::ranges::count(today->VehicleLimit, std::uint32_t(vehicle->VehicleType())));
  return admitted ? vehicle : nullptr;
}

void MeleeFightUILogic::SetSelectVehicle() {
  UpdateActive("VehicleIcon", bool(mSelectVehicle));
  UpdateActive("AddIcon", !mSelectVehicle);
  UpdateLabel("SelectVehicleName", mSelectVehicle ? L(mSelectVehicle->VehicleData()->name) : L("ID_VehicleSelectPrompt"));
  if (mSelectVehicle)
    UpdateTexture("VehicleIcon", GamePathHelper::GetIconPath(mSelectVehicle->VehicleData()->item_icon));
  mPicker->HighlightUserVehicle(mSelectVehicle);
}

void MeleeFightUILogic::OnSelectVehicle(VehicleDatas::Vehicle vehicle) {
  mSelectVehicle = std::move(vehicle);
  ShowPicker(false);
  SetSelectVehicle();
}

void MeleeFightUILogic::ShowPicker(bool shown) {
  shown ? mPicker->ShowUI({}) : mPicker->HideUI();
  UpdateActive("BottomAnchor", shown);
  UpdateActive("BotLeftbgSprite", !shown);  // the list needs its place
}

// ---- what he does

void MeleeFightUILogic::OnClickTimeIconButton() { ShowPicker(!mPicker->IsVisible()); }
void MeleeFightUILogic::OnClickHelpButton() {
  UIHelper::ShowRuleDes({.Title = L("ID_Help"), .Rule = L("ID_MeleeFightHelpDes")});
}

void MeleeFightUILogic::OnStarMatch() {
  if (!MedalsisEngouh())
    return UIHelper::ShowDialog({.Desc = L("ID_Insufficient_fuel"),
                                 .OKStr = L("ID_OK"),
                                 .OKCallback = {*this, [] {
                                                  if (MatchDatas::Ins().fuelInfo) UISubsystem::PushUIPlugin<BuyEnergyUILogic>();
                                                }},
                                 .CancelStr = L("ID_Cancel")});
  const auto* team = PVEDataManager::GetTeamModeDataByBattleModeAndDiff(mPveModeid, 1);
  if (!Mode() || !team) return;
  if (!mSelectVehicle) {
    ShowPicker(true);
    return UIHelper::ShowToast({.mDesc = L("ID_PleaseSelectVehicle"), .mColor = kRed, .mTime = 0.75f});
  }
  MatchDatas::Ins().SingleModeSelect = mPveModeid;
  DepotStageEvent::SendToServerCreateAlone(std::uint32_t(team->mode_id), std::uint32_t(mSelectVehicle->Id()));
}

void MeleeFightUILogic::OnClickCloseButton() {
  mSelectVehicle = nullptr;
  UISubsystem::CloseUI(this);
}
