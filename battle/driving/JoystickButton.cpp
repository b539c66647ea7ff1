/*
 * Switches one arrow between its lit, unlit and broken looks by recolouring its widgets, and does
 * so only when the state differs from the last one.
 */
#include "battle/driving/JoystickButton.h"

#include "engine/ui/label.h"
#include "engine/ui/touch.h"
#include "scene/GameActor.h"

namespace {
constexpr engine::Color kLitText{1, 1, 1, 1}, kText{0.827451f, 0.827451f, 0.827451f, 1};
}

JoystickButton::JoystickButton(Ref<engine::Node> UIObj)
    : UIObject(UIObj), background_(GameActor::GetComponet<engine::Widget>(UIObj, "ArrowBG")) {
  if (!UIObject) return;
  CacheLocalPos = UIObject->LocalPosition();
  if (const auto arrow = GameActor::GetChildGameObject(UIObject, "Arrow")) icon_ = arrow->Get<engine::Widget>();
  label_ = UIObject->GetBelow<engine::Label>();
  // active_ starts as true, so this first call counts as a change and really colours the widgets.
  Active(false, false);
}

bool JoystickButton::Active(bool lit, bool broken) {
  if (lit == active_ && broken == broken_) return false;
  // A change of broken alone recolours the button but returns false. Only the step from unlit to
  // lit returns true.
  const bool became = lit && !active_;
  active_ = lit;
  broken_ = broken;
  const float other = broken ? 0 : 1;
  if (icon_) icon_->color = {1, other, other, lit ? 1.0f : 0.0f};
  if (background_) background_->color = {1, 1, 1, lit ? 0.0f : 1.0f};
  if (label_) label_->color = lit ? kLitText : kText;
  return became;
}

void JoystickButton::EnableButton(bool show) {
  if (UIObject) UIObject->SetActive(show);
}
void JoystickButton::SetLocalPos(engine::Vec3 position) {
  if (UIObject) UIObject->SetLocalPosition(position);
}
