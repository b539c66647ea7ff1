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
      mUIObj(UIObj),
      mVoiceOnOffBg(UIBinding::GetUIComponet<engine::Sprite>(UIObj, "Vicon")),
      mVoiceOnOffText(UIBinding::GetUIComponet<engine::Label>(UIObj, "state")) {
  if (const auto listener = UIEventListener::Get(UIObj))
    listener->onClick = {*this, [this, Click](Ref<engine::Node>) { Click(*this); }};
  ActiveButton(false);
}

void RealTimeVoiceWidgetButton::ActiveButton(bool Active) { SetActive(mUIObj, Active); }

void RealTimeVoiceWidgetButton::OffOn(bool Off) {
  if (mButtonType == ERealTimeButtonType::Null) return;
  const bool mic = mButtonType == ERealTimeButtonType::MicOnOff;
  const char* text = mic ? (Off ? "ID_Mic_Off" : "ID_Mic_On") : (Off ? "ID_Voice_Off" : "ID_Voice_On");
  const char* sprite = mic ? (Off ? "btn_voice_3" : "btn_voice_2") : (Off ? "btn_voice_5" : "btn_voice_4");
  if (mVoiceOnOffText) mVoiceOnOffText->SetText(Services::Ins().L(text));
  if (mVoiceOnOffBg) mVoiceOnOffBg->sprite = sprite;
}

// ---- RealTimeVoiceCanvasButton: in battle

RealTimeVoiceCanvasButton::RealTimeVoiceCanvasButton(Ref<engine::Node> UIObj, Callback<void(Ref<engine::Node>)> Click)
    : mUIObj(UIObj),
      mImageOff(UIBinding::GetUIComponet<engine::Sprite>(UIObj, "Off")),
      mImageOn(UIBinding::GetUIComponet<engine::Sprite>(UIObj, "On")),
      mCD(UIBinding::GetUIComponet<engine::Sprite>(UIObj, "CD")) {
  ShowCD();
  if (const auto listener = CanvasEventListener::Get(UIObj))
    listener->onClick = [Click](Ref<engine::Node> object, int, engine::Vec2) { Click(object); };
  ActiveButton(false);
}

void RealTimeVoiceCanvasButton::ActiveButton(bool Active) { SetActive(mUIObj, Active); }

void RealTimeVoiceCanvasButton::OffOn(bool Off) {
  SetAlpha(mImageOff, Off ? 1 : 0);
  SetAlpha(mImageOn, Off ? 0 : 1);
}

void RealTimeVoiceCanvasButton::SetEnableCD(bool cooling) {
  CDAccTime = cooling ? kWait : 0;
  ShowCD();
}

void RealTimeVoiceCanvasButton::Update(float DeltaTime) {
  if (!EnableCD()) return;
  CDAccTime = std::max(0.0f, CDAccTime - DeltaTime);
  ShowCD();
}

void RealTimeVoiceCanvasButton::ShowCD() {
  SetAlpha(mCD, EnableCD() ? 1 : 0);
  if (mCD) mCD->fillAmount = CDAccTime / kWait;
}
