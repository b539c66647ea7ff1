/*
 * Fills the tooltip for an equipment slot or a skill and opens it beside its owner. ShowSkillTip
 * packs its arguments into an OtherTipData and passes that to UISubsystem, and NameSign calls it
 * from the tooltip event of a button. ShowUI takes such data, writes the labels and the picture,
 * and opens last.
 */
#include "widgets/tips/OtherTipUILogic.h"

#include "base/Format.h"
#include "ui/UISubsystem.h"
#include "ui/WidgetHelper.h"
#include "ui/controls/UIEventListener.h"

#include <algorithm>

void ShowSkillTip(const Ref<engine::Node>& owner, std::string icon, std::string name, std::string text, int level) {
  // The constructor runs its texts through LParsed; these are localised already, so they are set
  // as fields afterwards.
  OtherTipData tip(nullptr, "", "", "", level, TipSubType::Tip_Skill);
  tip.Owner = owner;
  tip.Icon = std::move(icon);
  tip.Name = std::move(name);
  tip.Desc = std::move(text);
  UISubsystem::ShowOtherTip(std::move(tip));
}

void NameSign(const Ref<engine::Node>& button, std::string sign, std::string name) {
  const auto listener = UIEventListener::Get(button);
  if (!listener) return;
  listener->onTooltip = [sign = std::move(sign), name = std::move(name)](const Ref<engine::Node>& named, bool rests) {
    rests ? ShowSkillTip(named, sign, name, "") : UISubsystem::HideotherTip();
  };
}

void OtherTipUILogic::LoadResource() {
  need("Tip", mTipRoot);
  need("ItemName", mNameLebal);
  need("InfoLabel", mDescLabel);
  need("RankLabel", mRankLabel);
  need("UnlockLabel", mUnlockLabel);
  need("WeaponIcon", mWeaponIcon);
  need("weaponIconBG", mWeaponIconBG);
}

void OtherTipUILogic::ShowUI(const Param& param) {
  InitUI();
  const auto data = param.As<OtherTipData>();
  if (!data) return;
  const bool isEquip = data->mSubType == TipSubType::Tip_Equip;
  UpdateLabel(mNameLebal, data->Name);
  UIHelper::UpdateLabel(mDescLabel, data->Desc);
  UIHelper::UpdateLabel(mUnlockLabel, data->UnlockDes);
  // Equipment shows its rank even at 0, while a skill with level 0 leaves the label empty.
  UIHelper::UpdateLabel(mRankLabel, isEquip || data->rankLev ? std::to_string(data->rankLev) : "");
  if (data->Tex || data->Icon.empty())
    UIHelper::UpdateTexture(mWeaponIcon, data->Tex);
  else
    UIHelper::UpdateTexture(mWeaponIcon, data->Icon);
  // Equipment of rank 0 takes weapon_quality_1, the same as rank 1.
  UpdateSprite(mWeaponIconBG, isEquip ? Format("weapon_quality_{0}", std::max(data->rankLev, 1)) : "tp_jinengkuang");
  Open(data->Owner, data->mType);
}
