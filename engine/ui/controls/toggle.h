#pragma once

#include "engine/ui/touch_router.h"
#include "engine/ui/widget.h"

#include <string>

namespace engine {

class Label;

// On or off. Of those with the same group number on one screen, one is on.
class UIToggle : public Component, public TouchHandler {
public:
  static constexpr std::string_view kName = "UIToggle";
  int group = 0;                 // 0: none
  bool optionCanBeNone = false;  // all of the group may be off
  Ref<Widget> activeSprite;      // seen while it is on
  bool invertSpriteState = false;
  bool instantTween = false;  // no fading
  static void Describe(auto& v) {
    v("group", &UIToggle::group);
    v("optionCanBeNone", &UIToggle::optionCanBeNone);
    v("activeSprite", &UIToggle::activeSprite);
    v("invertSpriteState", &UIToggle::invertSpriteState);
    v("instantTween", &UIToggle::instantTween);
    v("value", &UIToggle::value_);
  }

  Callback<bool()> CanTriggerToggle;  // asked before each change; may refuse it
  Callback<void(Ref<UIToggle>)> onChange;

  bool Value() const { return value_; }
  void SetValue(bool value);

  Ref<Label> ButtonLabel();  // the first text in it that is shown
  void SetText(std::string text);

  void OnEnable() override;
  void OnUpdate() override;

private:
  void OnClick(const Pointer&) override;
  void Change(bool value);
  void Show(float part);

  bool value_ = false;
  float shown_ = -1;  // alpha of the active sprite, on its way; below 0 before the first time
  Ref<Label> buttonLabel_;
};

// Called after the player has switched one.
Callback<void(Ref<UIToggle>)>& OnToggleTapped();

}  // namespace engine
