#pragma once

#include "engine/ui/touch_router.h"
#include "engine/ui/widget.h"

#include <string>
#include <vector>

namespace engine {

class Label;

enum class ButtonState : std::int32_t { Normal, Hover, Pressed, Disabled };

// A widget that looks different in each state of its button. How it normally looks is what its layout or code gave it
// last; the other states change that.
class ButtonTarget {
public:
  Ref<Node> node;
  Color hover{1.1f, 1.1f, 1.1f, 1}, pressed{0.8f, 0.8f, 0.8f, 1}, disabled{1, 1, 1, 0.72f};  // times its own
  std::string hoverSprite, pressedSprite, disabledSprite;                                    // empty: as it normally is
  std::string unselectDisabledSprite;  // shown instead while the button's `disableSelect` is off
  bool pixelSnap = false;              // as large as its sprite after each change
  static void Describe(auto& v) {
    v("node", &ButtonTarget::node);
    v("hover", &ButtonTarget::hover);
    v("pressed", &ButtonTarget::pressed);
    v("disabled", &ButtonTarget::disabled);
    v("hoverSprite", &ButtonTarget::hoverSprite);
    v("pressedSprite", &ButtonTarget::pressedSprite);
    v("disabledSprite", &ButtonTarget::disabledSprite);
    v("unselectDisabledSprite", &ButtonTarget::unselectDisabledSprite);
    v("pixelSnap", &ButtonTarget::pixelSnap);
    v("normalColor", &ButtonTarget::normalColor_);
    v("shownColor", &ButtonTarget::shownColor_);
    v("normalSprite", &ButtonTarget::normalSprite_);
    v("shownSprite", &ButtonTarget::shownSprite_);
    v("greyed", &ButtonTarget::greyed_);
  }

  void ShowSprite(ButtonState state, bool disableSelect);
  void SetNormalSprite(std::string sprite, ButtonState state);
  bool ShowColor(ButtonState state, float part);  // moves this part of the way; true when it has arrived

private:
  std::string& NormalSprite(const Sprite& sprite);
  Color normalColor_,
      shownColor_{-1, -1, -1,
                  -1};  // what the button set last; if the widget's colour differs, other code has changed it
  std::string normalSprite_, shownSprite_;
  bool greyed_ = false;
};

// Shows whether it can be pressed, is pressed, or has the mouse over it. What a click does is a listener's business.
class Button : public Component, public TouchHandler {
public:
  static constexpr std::string_view kName = "Button";
  std::vector<ButtonTarget> targets;  // the first one is its own node
  bool disableSelect = true;
  float pressedScale = 0.96f;
  static void Describe(auto& v) {
    v("targets", &Button::targets);
    v("disableSelect", &Button::disableSelect);
    v("pressedScale", &Button::pressedScale);
    v("state", &Button::state_);
  }

  ButtonTarget& Target(engine::Node& node);  // added when it is none yet
  Ref<Label> Caption() const;                // the first text in it
  void SetNormalSprite(std::string sprite);  // of its own node

  bool IsEnabled() const;  // it looks so, and fingers reach it
  void SetIsEnabled(bool enabled);

  ButtonState State() const { return state_; }
  virtual void SetState(ButtonState state, bool immediate);

  void OnUpdate() override;
  void OnDisable() override;

private:
  void OnPress(const Pointer&, bool down) override;
  void OnDragOver(engine::Node& held) override;
  void OnDragOut(engine::Node& held) override;
  void OnHover(bool over) override;
  void Follow();
  void Show(float part);
  bool ShowScale(float part);

  ButtonState state_ = ButtonState::Normal;
  bool held_ = false, hovered_ = false;
  bool settled_ = true;  // everything looks as the state asks
  float scale_ = 1;      // that it gives its node now
  Vec3 ownScale_, shownScale_;
};

}  // namespace engine
