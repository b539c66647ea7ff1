#include "social/guild/officers/LegionSettingUI.h"

#include "base/Split.h"
#include "core/state/GlobalConfig.h"
#include "core/util/BadWords.h"
#include "core/util/Text.h"
#include "engine/ui/controls/input_field.h"
#include "engine/ui/controls/toggle.h"
#include "state/social/guild/GuildRequests.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"
#include "widgets/UIHelper.h"

using namespace PROTO_ARMY_FRAME;

bool LegionSettingUI::MaySet() {
  const LegionDataMod& guild = LegionDataMod::Ins();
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
  if (const LegionDataMod& guild = LegionDataMod::Ins(); guild.Info)
    mConditions->Show(std::uint32_t(GetMetaDataMap<StdRoleInfo>().size()), guild.Info->JoinLevel, guild.Info->JoinVip);
}

void LegionSettingUI::ReloadDatas() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  if (!guild.Info) return;
  UpdateLabel("CNameValue", guild.Info->Name);
  UpdateActive("ChangeNameButton", GlobalConfig::Ins().EnableChangeName && guild.May(&StdLegionMemLimit::Change_Name));
  UpdateActive("Condition", guild.May(&StdLegionMemLimit::Change_Setting));
  UpdateActive("Approval", guild.May(&StdLegionMemLimit::SetAuto_ApplyHandle));
  if (const auto toggle = Find<engine::UIToggle>("AutoCheckButton"))
    toggle->SetValue(guild.Info->JoinSet == eJoinSet_Immediate);
}

void LegionSettingUI::OnClickAutoCheck(const Ref<engine::UIToggle>& toggle) {
  const LegionDataMod& guild = LegionDataMod::Ins();
  if (!guild.Info || toggle->Value() == (guild.Info->JoinSet == eJoinSet_Immediate))
    return;  // the toggle already shows the current setting
  DepotStageEvent::SendLegionSetApproveToServer(toggle->Value() ? eJoinSet_Immediate : eJoinSet_Ask);
}

void LegionSettingUI::OnClickOk() {
  const LegionDataMod& guild = LegionDataMod::Ins();
  const std::uint32_t rank = mConditions->Rank(), vip = mConditions->Vip();
  if (guild.Info && guild.May(&StdLegionMemLimit::Change_Setting) &&
      (rank != guild.Info->JoinLevel || vip != guild.Info->JoinVip))
    DepotStageEvent::SendLegionSetJoinsetToServer(rank, vip);
  Close();
}
void LegionSettingUI::OnClickChangeName() { RefCast<GuildScreen>(GetOwner())->Open<LegionChangeNameSubUI>(); }

// ---- LegionChangeNameSubUI: the guild's name

void LegionChangeNameSubUI::LoadResource() {
  GuildWindow::LoadResource();
  need("ConsumePart", mCost);
  mCost->OnPay = {this, &LegionChangeNameSubUI::OnClickSureBut};
}

void LegionChangeNameSubUI::ShowUI(const Param& param) {
  mAsked.clear();
  Listen(LegionDataMod::Ins().changed, &LegionChangeNameSubUI::OnChanged);
  Listen(LegionDataMod::Ins().OnReceiveLegionError, &LegionChangeNameSubUI::OnError);
  GuildWindow::ShowUI(param);
  UIBase::UpdateLabel(Find<engine::InputField>("NameInput"), "");
}

void LegionChangeNameSubUI::ReloadDatas() {
  const StdOther* price = GetMetaData<StdOther>(OtherRow::GuildRenamePrice);
  mCost->Show(price ? std::optional(Items{{MoneyItem(std::uint32_t(price->type_int)), std::int64_t(price->type_float)}})
                    : std::nullopt,
              L("ID_Legion_ChangeName"));
}

void LegionChangeNameSubUI::OnClickSureBut() {
  constexpr std::size_t kLongest = 14;
  mAsked = Trimmed(Find<engine::InputField>("NameInput")->Value());
  const bool same = mAsked == std::string(LegionDataMod::Ins().Info->Name);
  const char* problem = mAsked.empty()                                  ? "ID_Legion_Toast_Create_Failling_Name_Des"
                        : BadWordsCheck::Ins().CheckHasBadWords(mAsked) ? "100"
                        : GameUtil::GetStringLength(mAsked, true) > kLongest ? "ID_NewRoleError14"
                                                                             : nullptr;
  if (!same && !problem) return DepotStageEvent::SendLegionSetNameToServer(mAsked);
  if (problem) UIHelper::ShowToast({L(problem)});
  ReloadDatas();
}

void LegionChangeNameSubUI::OnChanged() {
  if (!mAsked.empty() && LegionDataMod::Ins().Info && mAsked == std::string(LegionDataMod::Ins().Info->Name)) Close();
}
