/*
 * Fills a reward box from its table row and shows whether it can be claimed. RefreshBoxState keeps
 * the state that BoxClick later reads to choose the click type. Call it after RefreshBoxDataInfo,
 * which puts the ordinary background back even on a box that can be claimed.
 */
#include "ui/pages/BoxItemBase.h"

#include "engine/particles/system.h"
#include "ui/WidgetHelper.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

using State = CarnivalActiveBoxState;

void BoxItemBase::LoadUI() {
  need("BoxIcon", BoxIcon);
  need("Red", BoxRedState);
  need("BoxButtomBg", BoxBg);
  need("ActiveValue", BoxActiveValue);
  need("StateTip", BoxStateTip);
  AddWidgetClickCallback(RootObj, {this, &BoxItemBase::BoxClick});
}

void BoxItemBase::BoxClick(Ref<engine::Node>) {
  ClickBoxCallback(BoxItemID(),
                   CurrentBoxState == State::E_Open ? ItemOnClickType::E_Receive : ItemOnClickType::E_Normal);
}

// A null row is stored too: BoxItemID then gives 0, while the texts and pictures stay as they
// were.
void BoxItemBase::RefreshBoxDataInfo(const MetaDataBase* row) {
  BoxData = row;
  if (!row) return;
  UIHelper::SetLabelInfo(BoxActiveValue, ActiveValue());
  UIHelper::SetSpriteInfo(BoxIcon, BoxIconSprite());
  UIHelper::SetSpriteInfo(BoxBg, BoxIconBgSprite());
}

void BoxItemBase::RefreshBoxState(State state) {
  CurrentBoxState = state;
  const bool open = state == State::E_Open, claimed = state == State::E_Opend;
  ShowGlow(open);
  UpdateActive(BoxRedState, open);
  // Claimed boxes get a black tint; the default colour takes it off again when the cell is reused
  // for another state.
  UpdateColor(BoxIcon, claimed ? engine::Color{0, 0, 0, 1} : engine::Color());
  UIHelper::SetLabelInfo(BoxStateTip, open ? L("ID_OP_Receive") : claimed ? L("ID_OP_Received") : std::string());
  UIHelper::SetSpriteInfo(BoxBg, open ? BoxIconReceiveBgSprite() : BoxIconBgSprite());
}

// Also in a screen that isn't seen yet: there it begins when the screen comes.
void BoxItemBase::ShowGlow(bool on) {
  constexpr int kShake = 1;  // tween group
  if (!RootObj) return;
  if (on)
    UICommonUtil::PlayTweenByTarget(RootObj, kShake, true, {}, false, false, true);
  else
    UICommonUtil::ResetTweenByTarget(RootObj, kShake, true);
  // Effects on hidden objects are collected as well, since playOnAwake decides whether they start
  // once shown.
  std::vector<Ref<engine::ParticleSystem>> effects;
  RootObj->Collect(effects, engine::Include::All);
  for (const Ref<engine::ParticleSystem>& effect : effects) effect->playOnAwake = on;
  engine::PlayParticles(*RootObj, on);
}
