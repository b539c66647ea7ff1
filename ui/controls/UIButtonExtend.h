#pragma once

#include "engine/ui/controls/button.h"

// A button that also changes the pictures of a second and third widget, and shows one of two highlights. In layout
// files the further widgets are sprites inside it that name their looks: "pressed=… disabled=…".
class UIButtonExtend : public engine::Button {
public:
  static constexpr std::string_view kName = "UIButtonExtend";
  Ref<engine::Node> desableHighLight;  // shown while it is disabled, unless `disableSelect` is off
  Ref<engine::Node> enableHighLight;   // shown otherwise
  static void Describe(auto& v) {
    Button::Describe(v);
    v("desableHighLight", &UIButtonExtend::desableHighLight);
    v("enableHighLight", &UIButtonExtend::enableHighLight);
  }

  void SetState(engine::ButtonState state, bool immediate) override;
  void SetHeightLight(bool flag);
};
