#include "garage/equipment/screens/VehicleEquipInfoUILogic.h"

#include "base/Format.h"
#include "battle/rules/EquipRules.h"
#include "garage/equipment/EquipManager.h"
#include "garage/items/ItemManager.h"
#include "lobby/unlock/FunctionUnlockManager.h"
#include "net/session/NetSubsystem.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/UIHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Vehicles.h"

#include <algorithm>

using namespace PROTO_VEHICLE;

void VehicleEquipInfoUILogic::LoadResource() {
  GrowthPanel::LoadResource();
  need("OneKeyUpgradeButton").click(this, &VehicleEquipInfoUILogic::OnOneKeyUpgrade);
}

void VehicleEquipInfoUILogic::ShowUI(const Param& param) {
  if (const auto shown = param.As<VehicleEquipParam>()) mShown = *shown;
  mCurEquipData = {};
  GrowthPanel::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveUpdateEquip, &VehicleEquipInfoUILogic::OnUpdated);
}

void VehicleEquipInfoUILogic::HideUI() {
  Unlisten(EquipEvents::Ins().OnReceiveUpdateEquip, &VehicleEquipInfoUILogic::OnUpdated);
  GrowthPanel::HideUI();
}

bool VehicleEquipInfoUILogic::IsHis() const {
  constexpr int kLent = 6;  // StdVehicle::have_type
  const AVehicle& vehicle = *mShown.vehicle;
  return !mCurEquipData.EquipID.empty() && vehicle.IsOwn() && !vehicle.SharedSetup && vehicle.VehicleData()->have_type != kLent;
}

GrowthPanel::Stage VehicleEquipInfoUILogic::StageOf(const StdEquip& row, std::uint32_t rank, std::uint32_t level) const {
  return {.icon = GamePathHelper::GetIconPath(UICommonUtil::GetEquipIcon(row)),
          .quality = int(rank),
          .sign = Format("tp_denji_{0}", rank),
          .text = Format(L("ID_X_Level"), level)};
}

VehicleSetup VehicleEquipInfoUILogic::SetupWith(const stEquip& equip) const {
  VehicleSetup setup = mShown.vehicle->Setup();
  setup.All<stEquip>() = {equip};
  return setup;
}

void VehicleEquipInfoUILogic::ReloadDatas() {
  if (!mShown.vehicle || !mShown.slot) return;
  const std::vector<stEquip> mounted = mShown.vehicle->Setup().All<stEquip>();
  const auto found = std::ranges::find(mounted, std::uint32_t(mShown.slot->id), &stEquip::EquipSlotStdID);
  const auto* row = found == mounted.end() ? nullptr : GetMetaData<StdEquip>(found->EquipStdID);
  if (!row) return;
  const stEquip equip = mCurEquipData = *found;
  const auto step = NextStep(equip);
  const bool raisesRank = step && step->rank != equip.Rank;
  stEquip next = equip;
  if (step) next.Rank = step->rank, next.Level = step->level;
  UpdateActive("EquipLevel", row->rank_max > 0);
  UpdateLabel("EquipLevel", Format(L("ID_EquipLevelOf"), equip.Rank, row->rank_max, equip.Level, TopLevel(*row, int(equip.Rank))));
  ShowOneKey(equip, raisesRank);
  ShowGrowth({.title = LParsed(row->name),
              .now = StageOf(*row, equip.Rank, equip.Level),
              .next = step ? std::optional(StageOf(*row, next.Rank, next.Level)) : std::nullopt,
              .changes = PropertyChanges(SetupWith(equip), SetupWith(next), PropertyShowInUI::SHOW_EQUIP),
              .price = step ? step->price : std::nullopt,
              .button = L(raisesRank ? "ID_EquipRankUp" : "ID_Levelup"),
              .blocked = IsHis() ? "" : L("ID_EquipNotYours"),
              .finished = row->rank_max > 0 ? L("ID_EquipFinished") : L("ID_EquipHasNoLevels")});
}

// ---- several at once

void VehicleEquipInfoUILogic::ShowOneKey(const stEquip& equip, bool raisesRank) {
  const auto reached = IsHis() && !raisesRank && FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::OneKeyLevel))
                           ? Reach(equip, [](std::uint32_t item) { return std::int64_t(ItemManager::GetItemCount(item)); })
                           : std::nullopt;
  const bool several = reached && reached->steps > 1;
  UpdateActive("OneKeyUpgradeButton", several);
  if (several) UpdateLabel("OneKeyUpgradeButton", Format(L("ID_EquipOneKeyTips"), reached->rank, reached->level));
}

void VehicleEquipInfoUILogic::OnOneKeyUpgrade() {
  NetSubsystem::Send(TCM_EQUIP_LEVELUP_ONEKEY{.EquipID = mCurEquipData.EquipID, .RankUP = 0});
}

void VehicleEquipInfoUILogic::OnPaid() {
  const auto step = NextStep(mCurEquipData);
  if (!step) return;
  if (step->rank != mCurEquipData.Rank) NetSubsystem::Send(TCM_EQUIP_RANKUP{.EquipID = mCurEquipData.EquipID});
  else NetSubsystem::Send(TCM_EQUIP_LEVELUP{.EquipID = mCurEquipData.EquipID});
}

// A new rank is celebrated when it has come, not when it was asked for.
void VehicleEquipInfoUILogic::OnUpdated() {
  const stEquip before = mCurEquipData;
  ReloadDatas();
  const auto* row = GetMetaData<StdEquip>(mCurEquipData.EquipStdID);
  if (row && before.EquipID == mCurEquipData.EquipID && before.Rank < mCurEquipData.Rank)
    UIHelper::ShowToast({.mDesc = Format(L("ID_HasRank"), LParsed(row->name), mCurEquipData.Rank)});
}
