/*
 * Drives two kinds of voice button: one with a sprite and a label, the other with two pictures and
 * a cooldown sprite. Both look up their parts by name once, pass clicks on to a callback and start
 * hidden. A click doesn't change the look by itself; that happens when OffOn is called. The second
 * kind also counts a wait down, for which Update needs the elapsed seconds.
 */
#include "io/voice/RealTimeVoiceButton.h"

#include "core/Services.h"
#include "engine/ui/label.h"
#include "ui/binding.h"
#include "ui/controls/CanvasEventListener.h"
#include "ui/controls/UIEventListener.h"

namespace {

constexpr float kWait = 3;  // s

void SetActive(const Ref<engine::Node>& node, bool active) {
  if (node) node->SetActive(active);
}
void SetAlpha(const Ref<engine::Sprite>& sprite, float alpha) {
  if (sprite) sprite->color.a = alpha;
}

}  // namespace

// ---- RealTimeVoiceWidgetButton: in the lobby

RealTimeVoiceWidgetButton::RealTimeVoiceWidgetButton(Ref<engine::Node> UIObj, ERealTimeButtonType Type,
                                                     Callback<void(RealTimeVoiceWidgetButton&)> Click)
    : mButtonType(Type),
      uiObj_(UIObj),
      voiceOnOffBg_(UIBinding::GetUIComponet<engine::Sprite>(UIObj, "Vicon")),
      voiceOnOffText_(UIBinding::GetUIComponet<engine::Label>(UIObj, "state")) {
  if (const auto listener = UIEventListener::Get(UIObj))
    listener->onClick = {*this, [this, Click](Ref<engine::Node>) { Click(*this); }};
  ActiveButton(false);
}

void RealTimeVoiceWidgetButton::ActiveButton(bool Active) { SetActive(uiObj_, Active); }

void RealTimeVoiceWidgetButton::OffOn(bool Off) {
  // Null has neither texts nor sprites, so such a button keeps the look of its layout.
  if (mButtonType == ERealTimeButtonType::Null) return;
  const bool mic = mButtonType == ERealTimeButtonType::MicOnOff;
  const char* text = mic ? (Off ? "ID_Mic_Off" : "ID_Mic_On") : (Off ? "ID_Voice_Off" : "ID_Voice_On");
  const char* sprite = mic ? (Off ? "btn_voice_3" : "btn_voice_2") : (Off ? "btn_voice_5" : "btn_voice_4");
  if (voiceOnOffText_) voiceOnOffText_->SetText(Services::Ins().L(text));
  if (voiceOnOffBg_) voiceOnOffBg_->sprite = sprite;
}

// ---- RealTimeVoiceCanvasButton: in battle

RealTimeVoiceCanvasButton::RealTimeVoiceCanvasButton(Ref<engine::Node> UIObj, Callback<void(Ref<engine::Node>)> Click)
    : uiObj_(UIObj),
      imageOff_(UIBinding::GetUIComponet<engine::Sprite>(UIObj, "Off")),
      imageOn_(UIBinding::GetUIComponet<engine::Sprite>(UIObj, "On")),
      cd_(UIBinding::GetUIComponet<engine::Sprite>(UIObj, "CD")) {
  // cdAccTime_ is still 0 here, so this hides the cooldown sprite whatever the layout says.
  ShowCD();
  if (const auto listener = CanvasEventListener::Get(UIObj))
    listener->onClick = [Click](Ref<engine::Node> object, int, engine::Vec2) { Click(object); };
  ActiveButton(false);
}

void RealTimeVoiceCanvasButton::ActiveButton(bool Active) { SetActive(uiObj_, Active); }

void RealTimeVoiceCanvasButton::OffOn(bool Off) {
  SetAlpha(imageOff_, Off ? 1 : 0);
  SetAlpha(imageOn_, Off ? 0 : 1);
}

void RealTimeVoiceCanvasButton::SetEnableCD(bool cooling) {
  // Starting again during a wait begins the full time anew, and false ends it at once. The click
  // handler doesn't look at the wait, so whoever receives the click has to ask EnableCD.
  cdAccTime_ = cooling ? kWait : 0;
  ShowCD();
}

void RealTimeVoiceCanvasButton::Update(float DeltaTime) {
  if (!EnableCD()) return;
  // Stops at 0: with 0.01 s left and a frame of 0.03 s, the fill would otherwise become negative.
  cdAccTime_ = std::max(0.0f, cdAccTime_ - DeltaTime);
  ShowCD();
}

void RealTimeVoiceCanvasButton::ShowCD() {
  SetAlpha(cd_, EnableCD() ? 1 : 0);
  // The fill shrinks from 1 to 0: with 1.5 s left it is 0.5.
  if (cd_) cd_->fillAmount = cdAccTime_ / kWait;
}
