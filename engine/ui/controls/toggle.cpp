/*
 * Holds an on/off state, alone or in a group, and fades a sprite to match. SetValue and taps pass
 * the checks first and then reach Change, which switches off the rest of the group before it
 * stores, shows and reports the new value. OnUpdate moves the sprite's alpha until it meets the
 * state.
 */
#include "engine/ui/controls/toggle.h"

#include "engine/engine.h"
#include "engine/ui/label.h"

#include <algorithm>
#include <vector>

namespace engine {
namespace {

constexpr float kFade = 0.15f;  // seconds

struct Taps {
  Callback<void(Ref<UIToggle>)> tapped;
};

// The ancestor that is directly below the canvas.
const Node& ScreenOf(const Node& node) {
  const Ref<Node> above = node.Parent();
  return !above || above->Get<Canvas>() ? node : ScreenOf(*above);
}

}  // namespace

void UIToggle::SetValue(bool value) {
  if (CanTriggerToggle && !CanTriggerToggle()) return;
  if (group != 0 && !value && !optionCanBeNone) return;  // it is switched off by switching another one on
  Change(value);
}

void UIToggle::OnClick(const Pointer&) {
  // Callbacks may destroy this toggle, so the Ref is tested before a member is read again.
  const Ref<UIToggle> self = this;
  const bool before = value_;
  SetValue(!before);
  // A refused change leaves value_ as it was and isn't reported as a tap.
  if (self && value_ != before) OnToggleTapped()(self);
}

// Skips the checks of SetValue; otherwise the group's last one could refuse to go off for its
// successor.
void UIToggle::Change(bool value) {
  if (value == value_) return;
  const Ref<UIToggle> self = this;
  if (group != 0 && value) {
    // Collected before any is changed, since their onChange may alter the tree; hence also the
    // test of each Ref.
    std::vector<Ref<UIToggle>> others;
    ScreenOf(Node()).Collect(others, Include::All);
    for (const Ref<UIToggle>& other : others)
      if (other && other != self && other->group == group) other->Change(false);
    if (!self) return;
  }
  value_ = value;
  if (instantTween || !Node().Active()) Show(1);
  onChange(self);
}

Ref<Label> UIToggle::ButtonLabel() {
  if (!buttonLabel_) buttonLabel_ = Node().GetBelow<Label>();
  return buttonLabel_;
}
void UIToggle::SetText(std::string text) {
  if (const Ref<Label> label = ButtonLabel()) label->SetText(std::move(text));
}

void UIToggle::OnEnable() { Show(1); }

void UIToggle::OnUpdate() {
  if (activeSprite && shown_ != float(value_ != invertSpriteState)) Show(Time().delta / kFade);
}

void UIToggle::Show(float part) {
  const float goal = value_ != invertSpriteState ? 1 : 0;
  // Clamping makes the fade end exactly on the goal, which stops OnUpdate. At 0.03 s per frame
  // `part` is 0.2, so five frames do it.
  shown_ = part >= 1 ? goal : Clamp(shown_ + (goal > shown_ ? part : -part), 0.0f, 1.0f);
  if (activeSprite) activeSprite->color.a = shown_;
}

Callback<void(Ref<UIToggle>)>& OnToggleTapped() { return Module<Taps>().tapped; }

}  // namespace engine
