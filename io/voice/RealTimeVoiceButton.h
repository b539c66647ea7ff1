#pragma once

#include "base/Callback.h"
#include "base/Param.h"
#include "engine/node.h"

#include <cstdint>

namespace engine {
class Label;
class Sprite;
}  // namespace engine

enum class ERealTimeButtonType : std::int32_t { Null, MicOnOff, VoiceOnOff };

// The buttons for the player's microphone and for hearing the others. Both are hidden until they are activated, and
// show the state that their owner sets.

// In the lobby's team chat: a sign and a word.
class RealTimeVoiceWidgetButton : public Tracked {
public:
  RealTimeVoiceWidgetButton(Ref<engine::Node> UIObj, ERealTimeButtonType Type,
                            Callback<void(RealTimeVoiceWidgetButton&)> Click);
  void ActiveButton(bool Active);
  void OffOn(bool Off);
  const ERealTimeButtonType mButtonType;

private:
  Ref<engine::Node> uiObj_;
  Ref<engine::Sprite> voiceOnOffBg_;
  Ref<engine::Label> voiceOnOffText_;
};

// In battle: one of two pictures. After a click it waits 3 s.
class RealTimeVoiceCanvasButton : public Tracked {
public:
  RealTimeVoiceCanvasButton(Ref<engine::Node> UIObj, Callback<void(Ref<engine::Node>)> Click);
  void ActiveButton(bool Active);
  bool Shown() const { return uiObj_ && uiObj_->ActiveSelf(); }
  void OffOn(bool Off);
  bool EnableCD() const { return cdAccTime_ > 0; }  // it waits
  void SetEnableCD(bool cooling);
  void Update(float DeltaTime);

private:
  void ShowCD();
  Ref<engine::Node> uiObj_;
  Ref<engine::Sprite> imageOff_, imageOn_, cd_;
  float cdAccTime_ = 0;  // s
};
