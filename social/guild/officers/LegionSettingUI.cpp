/*
 * Changes a guild's joining conditions, automatic approval and name. In LegionSettingUI the
 * approval toggle sends its change at once, while rank and VIP level wait for OK; ReloadDatas
 * shows the server's state without undoing an unfinished choice. LegionChangeNameSubUI opens above
 * it, pays through the base class's cost part, and closes when LegionDataMod reports the requested
 * name.
 */
#include "social/guild/officers/LegionSettingUI.h"

#include "core/state/GlobalConfig.h"
#include "engine/ui/controls/toggle.h"
#include "state/social/guild/GuildRequests.h"
#include "tables/row_names.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

using namespace PROTO_ARMY_FRAME;

bool LegionSettingUI::MaySet() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  // One right is enough to open the window; ReloadDatas then hides the parts whose own right is
  // missing.
  return guild.May(&StdLegionMemLimit::Change_Setting) || guild.May(&StdLegionMemLimit::SetAuto_ApplyHandle) ||
         guild.May(&StdLegionMemLimit::Change_Name);
}

void LegionSettingUI::LoadResource() {
  GuildWindow::LoadResource();
  need("Condition", mConditions);
  need("OkButton").click(this, &LegionSettingUI::OnClickOk);
  need("ChangeNameButton").click(this, &LegionSettingUI::OnClickChangeName);
  if (const auto toggle = Find<engine::UIToggle>("AutoCheckButton"))
    toggle->onChange += {*this, [this](const Ref<engine::UIToggle>& changed) { OnClickAutoCheck(changed); }};
}

void LegionSettingUI::ShowUI(const Param& param) {
  Listen(LegionDataMod::Ins().changed, &LegionSettingUI::ReloadDatas);
  GuildWindow::ShowUI(param);
}

void LegionSettingUI::HideUI() {
  GuildWindow::HideUI();
  const Ref<UIBase> self = this;
  if (GetOwner()->GetSubTopUI() != self) mStored = {};  // closed, and not only covered by the window for the name
}

void LegionSettingUI::ReloadDatas() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  if (!guild.Info) return;
  // The player's choice stays until another officer changes the conditions.
  const std::pair stored(std::uint32_t(guild.Info->JoinLevel), std::uint32_t(guild.Info->JoinVip));
  // If (5, 0) was shown and is still stored, the player's choice remains; if the guild now has (6,
  // 0), that replaces it. After closing, mStored is empty and differs from any pair, so the next
  // opening fills the fields.
  if (std::exchange(mStored, stored) != stored) mConditions->Show(stored.first, stored.second);
  UpdateLabel("CNameValue", guild.Info->Name);
  UpdateActive("ChangeNameButton", GlobalConfig::Ins().EnableChangeName && guild.May(&StdLegionMemLimit::Change_Name));
  UpdateActive("Condition", guild.May(&StdLegionMemLimit::Change_Setting));
  UpdateActive("Approval", guild.May(&StdLegionMemLimit::SetAuto_ApplyHandle));
  // Must come before SetValue: a change event caused by it then finds mApproves equal and sends
  // nothing.
  mApproves = guild.Info->JoinSet == eJoinSet_Immediate;
  if (const auto toggle = Find<engine::UIToggle>("AutoCheckButton")) toggle->SetValue(mApproves);
}

void LegionSettingUI::OnClickAutoCheck(const Ref<engine::UIToggle>& toggle) {
  // Not if it only shows the server's setting. That can still be the old one when the player taps again.
  if (std::exchange(mApproves, toggle->Value()) == toggle->Value()) return;
  DepotStageEvent::SendLegionSetApproveToServer(toggle->Value() ? eJoinSet_Immediate : eJoinSet_Ask);
}

void LegionSettingUI::OnClickOk() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  const std::uint32_t rank = mConditions->Rank(), vip = mConditions->Vip();
  // The right is tested again because it may have been lost while the window was open. Unchanged
  // conditions send nothing.
  if (guild.Info && guild.May(&StdLegionMemLimit::Change_Setting) &&
      (rank != guild.Info->JoinLevel || vip != guild.Info->JoinVip))
    DepotStageEvent::SendLegionSetJoinsetToServer(rank, vip);
  Close();
}
void LegionSettingUI::OnClickChangeName() { RefCast<GuildScreen>(GetOwner())->Open<LegionChangeNameSubUI>(); }

// ---- LegionChangeNameSubUI: the guild's name

void LegionChangeNameSubUI::ShowUI(const Param& param) {
  // A name left from an earlier visit could otherwise close the window at the next change in the
  // guild.
  mRequested.clear();
  Listen(LegionDataMod::Ins().changed, &LegionChangeNameSubUI::OnChanged);
  GuildNameWindow::ShowUI(param);
}

void LegionChangeNameSubUI::ReloadDatas() { ShowPrice(OtherRow::GuildRenamePrice, "ID_Legion_ChangeName"); }

void LegionChangeNameSubUI::Pay(const std::string& name) {
  // The present name isn't paid for; only the price is shown again.
  if (name == std::string(LegionDataMod::Ins().Info->Name)) return ReloadDatas();
  mRequested = name;
  mCost->Send(TCM_SET_NAME{.Name = name});
}

void LegionChangeNameSubUI::OnChanged() {
  const auto& guild = LegionDataMod::Ins().Info;
  // The signal also comes for other changes, so only the arrival of the requested name counts as
  // success. After a failure the window stays open.
  if (!mRequested.empty() && guild && mRequested == std::string(guild->Name)) Close();
}
