/*
 * Shows a weapon from the storage and lets the player break it down. BreakChoice asks for the plan
 * and the confirmation, then its OnBreak sends the request and closes the screen at once. A
 * deletion event also closes the screen if its weapon is gone.
 */
#include "garage/equipment/storage/EquipInfoUILogic.h"

#include "net/session/NetSubsystem.h"
#include "state/garage/equipment/EquipManager.h"
#include "tables/rows_equip.h"
#include "tables/store.h"
#include "ui/UISoundPlayer.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/tips/ItemProperties.h"

void EquipInfoUILogic::LoadResource() {
  EquipPanel::LoadResource();
  ClosesWith("Mask");
  need("DecomposeObj", mBreak);
  mBreak->OnBreak = {
      *this, [this](std::uint32_t plan) {
        SoundReplace::PlayUISound("点击分解");
        NetSubsystem::Send(PROTO_VEHICLE::TCM_EQUIP_BREAK{.EquipID = mCurEquipData.EquipID, .Select = plan});
        UISubsystem::CloseUI(this);
      }};
}

void EquipInfoUILogic::ShowUI(const Param& param) {
  EquipPanel::ShowUI(param);
  Listen(EquipEvents::Ins().OnReceiveDelEquip, &EquipInfoUILogic::OnGone);
}

// The player may open a weapon that they have just broken down, before the answer has come.
void EquipInfoUILogic::OnGone() {
  // The event can concern another weapon, so the screen stays open while its own still exists.
  if (!mShown.Mounted()) UISubsystem::CloseUI(this);
}

void EquipInfoUILogic::HideUI() {
  // The sound belongs to going back, so it doesn't play when the screen is hidden in another way.
  if (CurHideUIType == HideUIType::Back) SoundReplace::PlayUISound("关闭物品信息");
  EquipPanel::HideUI();
}

void EquipInfoUILogic::ReloadDatas() {
  EquipPanel::ReloadDatas();
  const auto* row = GetMetaData<StdEquip>(mCurEquipData.EquipStdID);
  if (!row) return;
  const std::string only = OnlyFor(*row);
  // The restriction gets a line of its own, and no line break is added without one.
  UpdateLabel("DescLabel", LParsed(row->desc) + (only.empty() ? "" : "\n" + only));
  mBreak->Show({mCurEquipData});
}
