#include "garage/equipment/screens/VehicleEquipInfoUILogic.h"

#include "base/Format.h"
#include "battle/rules/EquipRules.h"
#include "garage/equipment/EquipManager.h"
#include "garage/equipment/screens/VehicleEquipReplaceListUILogic.h"
#include "garage/items/ItemManager.h"
#include "lobby/unlock/FunctionUnlockManager.h"
#include "net/session/NetSubsystem.h"
#include "resources/GamePathHelper.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/UIHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/looks/Vehicles.h"

using namespace PROTO_VEHICLE;

void VehicleEquipInfoUILogic::LoadResource() {
  GrowthPanel::LoadResource();
  need("OneKeyUpgradeButton").click(this, &VehicleEquipInfoUILogic::OnOneKeyUpgrade);
  need("ChangeButton").click(this, &VehicleEquipInfoUILogic::OnChangeEquip);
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

GrowthPanel::Stage VehicleEquipInfoUILogic::StageOf(const StdEquip& row, std::uint32_t rank, std::uint32_t level) const {
  return {.icon = GamePathHelper::GetIconPath(UICommonUtil::GetEquipIcon(row)),
          .quality = int(rank),
          .sign = Format("tp_denji_{0}", rank),
          .text = Format(L("ID_X_Level"), level)};
}

void VehicleEquipInfoUILogic::ReloadDatas() {
  const auto mounted = mShown.Mounted();
  const auto* row = mounted ? GetMetaData<StdEquip>(mounted->EquipStdID) : nullptr;
  if (!row) return;
  const stEquip equip = mCurEquipData = *mounted;
  const auto step = NextStep(equip);
  const bool raisesRank = step && step->rank != equip.Rank;
  stEquip next = equip;
  if (step) next.Rank = step->rank, next.Level = step->level;
  UpdateActive("EquipLevel", row->rank_max > 0);
  UpdateLabel("EquipLevel", Format(L("ID_EquipLevelOf"), equip.Rank, row->rank_max, equip.Level, TopLevel(*row, int(equip.Rank))));
  ShowOneKey(equip, raisesRank);
  UpdateActive("ChangeButton", mShown.IsHis() && !EquipManager::Ins().GetEquipList(*mShown.slot).empty());
  ShowGrowth({.title = LParsed(row->name),
              .now = StageOf(*row, equip.Rank, equip.Level),
              .next = step ? std::optional(StageOf(*row, next.Rank, next.Level)) : std::nullopt,
              .changes = mShown.Changes(equip, next),
              .price = step ? step->price : std::nullopt,
              .button = L(raisesRank ? "ID_EquipRankUp" : "ID_Levelup"),
              .blocked = mShown.IsHis() ? "" : L("ID_EquipNotYours"),
              .finished = row->rank_max > 0 ? L("ID_EquipFinished") : L("ID_EquipHasNoLevels")});
}

// ---- several at once

void VehicleEquipInfoUILogic::ShowOneKey(const stEquip& equip, bool raisesRank) {
  const auto reached = mShown.IsHis() && !raisesRank && FunctionUnlockManager::QueryFunctionUnlockState(int(FunctionType::OneKeyLevel))
                           ? Reach(equip, [](std::uint32_t item) { return std::int64_t(ItemManager::GetItemCount(item)); })
                           : std::nullopt;
  const bool several = reached && reached->steps > 1;
  UpdateActive("OneKeyUpgradeButton", several);
  if (several) UpdateLabel("OneKeyUpgradeButton", Format(L("ID_EquipOneKeyTips"), reached->rank, reached->level));
}

void VehicleEquipInfoUILogic::OnOneKeyUpgrade() {
  NetSubsystem::Send(TCM_EQUIP_LEVELUP_ONEKEY{.EquipID = mCurEquipData.EquipID, .RankUP = 0});
}

void VehicleEquipInfoUILogic::OnChangeEquip() {
  const Ref<VehicleEquipReplaceListUILogic> list = GetOwner()->GetSubUI<VehicleEquipReplaceListUILogic>();
  if (list && list->IsVisible()) GetOwner()->PopUIBase();
  else if (list) GetOwner()->PushUIBase(list, mShown);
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
