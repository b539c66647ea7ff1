/*
 * Lets the player choose one of the offered buffs before the time is up. ReloadDatas fills the
 * cards; a click selects one, and its button takes it. When the countdown ends, OnUpdate takes the
 * selected card or a random one. Both ways lead to Take, which locks the choice, sends it and lets
 * the icon fly to the map's button before the window closes. ShowUI stops the player's vehicle and
 * covers the battle, and HideUI undoes both.
 */
#include "battle/hud/modes/PVEInterminableBattleBufferSelectUILogic.h"

#include "base/Format.h"
#include "battle/arena/GameArenaManager.h"
#include "battle/hud/minimap/MipmapUI.h"
#include "battle/vehicle/BattleEvents.h"
#include "core/util/EffectRandom.h"
#include "engine/ui/touch.h"
#include "net/session/NetSubsystem.h"
#include "protocol/PROTO_ARENA_LOGIC.h"
#include "tables/rows_battle.h"
#include "tables/rows_science.h"
#include "ui/UISubsystem.h"
#include "ui/language/StringMessageLoc.h"
#include "ui/motion/TweenPlayback.h"

#include <algorithm>

namespace {

// Always the player's own vehicle: destroyed players may begin to watch another one while they choose.
void HoldVehicle(bool hold) {
  const GameArenaManager* arena = GameArenaManager::Manager();
  if (const Ref<VehicleBase> own = arena ? arena->GetLocalVehicle() : nullptr)
    own->ResetClientJoysticAndFireToStop = hold;
}

}  // namespace

// ---- InterminableBattleBufferSelectItem: one card

void InterminableBattleBufferSelectItem::LoadUI() {
  // The card merely reports the click. The window decides whether it still counts.
  need("SureButton").click({*this, [this](const Ref<engine::Node>&) { taken(*this); }});
}

void InterminableBattleBufferSelectItem::ReloadDatas(InterminableBufferData buffer) {
  mTData = buffer;
  // ShowTaken hides one of these two, so they are switched on again for a card that gets new data.
  UpdateActive("Card", true);
  UpdateActive("BufferIcon", true);
  UpdateSprite("BufferIcon", buffer.GetBufferIcon());
  UpdateSprite("BufferQuality", buffer.QualityColorSprite());
  UpdateLabel("BufferName", buffer.GetBufferName());
  UpdateLabel("BufferDesc", buffer.GetBufferDesc());
  Select(false);
}

void InterminableBattleBufferSelectItem::Select(bool on) {
  selected_ = on;
  UpdateActive("Select", on);
  // The button appears with the selection, so a buff can't be taken by a single click on a card.
  UpdateActive("SureButton", on);
}

void InterminableBattleBufferSelectItem::ShowTaken(bool taken) {
  Select(false);
  // The taken card loses its icon alone, since the flying copy replaces it. The others disappear
  // completely.
  UpdateActive(taken ? "BufferIcon" : "Card", false);
}

// ---- PVEInterminableBattleBufferSelectUILogic

void PVEInterminableBattleBufferSelectUILogic::LoadResource() {
  need("Grid", grid_);
  need("TweenBufferIcon", tweenPosition_);
  grid_.OnNew([this](InterminableBattleBufferSelectItem& item) {
    item.chosen += {*this, [this](InterminableBattleBufferSelectItem& one) {
                      if (clickSelectFinish_) return;
                      // Goes through all cards, so selecting one also deselects the one before.
                      grid_.Each([&](InterminableBattleBufferSelectItem& other, int) { other.Select(&other == &one); });
                      // The countdown doesn't reach -1, so the next update writes the text again
                      // even within the same second.
                      autoCloseCountdown_ = -1;  // another text
                    }};
    item.taken += {this, &PVEInterminableBattleBufferSelectUILogic::Take};
  });
  // The battle's time can be over while they choose. The cards would cover the end.
  BattleEvents::Ins().reportArrived += {*this, [this] {
                                          if (IsVisible()) UISubsystem::CloseUI(this);
                                        }};
}

void PVEInterminableBattleBufferSelectUILogic::ShowUI(const Param& param) {
  if (const auto map = Hud<MipmapUI>()) map->OnUpCloseBattleInfo();  // it would lie behind the cards
  cover_.emplace(BattleCover::kStopsAndHides | BattleCover::kStopsKeys);
  HoldVehicle(true);
  // Opens the choice again; left over from the last offer, the flag would block clicks and the
  // countdown.
  clickSelectFinish_ = false;
  Screen::ShowUI(param);
}
void PVEInterminableBattleBufferSelectUILogic::HideUI() {
  cover_.reset();
  HoldVehicle(false);
  Screen::HideUI();
}

void PVEInterminableBattleBufferSelectUILogic::ReloadDatas() {
  constexpr float kOtherwise = 10;  // s; if the server sends no time
  const InterminableBuffs& buffs = InterminableBuffs::Ins();
  autoCloseTime_ = buffs.SelectBufferMaxTime > 0 ? buffs.SelectBufferMaxTime : kOtherwise;
  UpdateActive("Dim", true);
  UpdateLabel("TitleName", L("ID_Battle_SelectSkill"));
  UpdateLabel("CurProgress", Format(L("ID_Endless_CurProgress"), "[ffe600]", buffs.CurChallengeProgress, "[-]"));
  autoCloseCountdown_ = -1;
  UpdateActive("TweenBufferIcon", false);
  grid_.Show(buffs.offer, &InterminableBattleBufferSelectItem::ReloadDatas);
}

void PVEInterminableBattleBufferSelectUILogic::OnUpdate(float DeltaTime) {
  if (clickSelectFinish_) return;
  // Writes the text when the whole second changes or the stored number was set to -1, and not in
  // each frame.
  if (const int left = int(autoCloseTime_); std::exchange(autoCloseCountdown_, left) != left)
    UpdateLabel("AutoCloseTimeDesc",
                Format(L(Selected() ? "ID_UI_Second" : "ID_Battle_SelectSkill_CountDown_Desc"), left));
  // Ends below 1 and not at 0, so the last number of a countdown from 10 is 1, and it lasts about
  // 9 s.
  if ((autoCloseTime_ -= DeltaTime) >= 1) return;
  // Without cards there is nothing to draw from, and the window would stay open.
  if (grid_.Count() == 0) return UISubsystem::CloseUI(this);
  InterminableBattleBufferSelectItem* taken = Selected();
  const int drawn = FRandom::RangedRandom(EffectRandom::Ins().random, 0, grid_.Count());
  grid_.Each([&](InterminableBattleBufferSelectItem& card, int index) {
    // The draw counts only if the player has selected nothing. Should no card have the drawn
    // index, `taken` stays null and the next update draws again.
    if (!taken && index == drawn) taken = &card;
  });
  if (taken) Take(*taken);
}

InterminableBattleBufferSelectItem* PVEInterminableBattleBufferSelectUILogic::Selected() {
  InterminableBattleBufferSelectItem* selected = nullptr;
  grid_.Each([&](InterminableBattleBufferSelectItem& card, int) {
    if (card.Selected()) selected = &card;
  });
  return selected;
}

void PVEInterminableBattleBufferSelectUILogic::Take(InterminableBattleBufferSelectItem& card) {
  // The button and the countdown can both get here, and the first one wins. This way one choice at
  // most is sent for an offer.
  if (std::exchange(clickSelectFinish_, true)) return;
  const InterminableBufferData& buffer = card.ItemDatas();
  // A card without a buff has no id to send.
  if (!buffer.mStdScienceBuff) return UISubsystem::CloseUI(this);
  // Sent before the animation, so the choice holds even if FlyToMap has to give up.
  NetSubsystem::Send(PROTO_ARENA_LOGIC::TCM_CHOOSE_SCENE_BUFF{.buff_std_id = buffer.GetBufferId()});
  FlyToMap(card);
}

// Moves the icon to the button that opens the list of buffs. For that, the battle's display is shown again.
void PVEInterminableBattleBufferSelectUILogic::FlyToMap(const InterminableBattleBufferSelectItem& card) {
  // Replaces the cover of ShowUI: the old one is destroyed first, and the new one stops just the
  // camera. HideUI releases it like the first.
  cover_.emplace(BattleCover::kStopsCamera);
  const auto map = Hud<MipmapUI>();
  const Ref<engine::Node> from = GetUIGameObject(card.GetItemObj(), "BufferIcon"),
                          to = map ? map->BattleInfoButton() : nullptr;
  // If a part of the animation is missing, the window closes at once, as no end of an animation
  // would close it later.
  if (!tweenPosition_ || !from || !to) return UISubsystem::CloseUI(this);
  const auto placeOf = [this](const engine::Node& node) {
    // The card and the map's button belong to different panels, so both places are converted by
    // way of the screen into this window's coordinates.
    const engine::Vec2 at = engine::FromScreen(*mRoot, engine::ToScreen(node));
    return engine::Vec3{at.x, at.y, 0};
  };
  UIHelper::SetTweenPosition(tweenPosition_, placeOf(*from), placeOf(*to));
  UpdateSprite("TweenBufferIcon", card.ItemDatas().GetBufferIcon());
  UpdateActive("TweenBufferIcon", true);
  // Clears the window around the flying icon. ReloadDatas brings the dimming and the texts back
  // for the next offer.
  UpdateActive("Dim", false);
  for (const char* text : {"TitleName", "CurProgress", "AutoCloseTimeDesc"}) UpdateLabel(text, "");
  grid_.Each([&](InterminableBattleBufferSelectItem& one, int) { one.ShowTaken(&one == &card); });
  UICommonUtil::PlayAnimation(Ref<engine::Node>(&tweenPosition_->Node()), true,
                              {*this, [this] { UISubsystem::CloseUI(this); }});
}
