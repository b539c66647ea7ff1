#pragma once

#include "engine/node.h"

namespace engine {
class Label;
class Widget;
}  // namespace engine

// A button of a driving control. It shows its child "Arrow" while it is active, otherwise "ArrowBG". It is red while
// the vehicle can't do that.
class JoystickButton {
public:
  JoystickButton() = default;
  explicit JoystickButton(Ref<engine::Node> UIObj);

  bool Active(bool lit, bool broken);  // true when it has just become lit
  bool IsActived() const { return active_; }
  bool IsBroken() const { return broken_; }

  void EnableButton(bool show);
  void SetLocalPos(engine::Vec3 position);

  Ref<engine::Node> UIObject;
  engine::Vec3 CacheLocalPos;  // as the layout has it

private:
  Ref<engine::Widget> icon_, background_;
  Ref<engine::Label> label_;
  bool active_ = true, broken_ = false;
};
