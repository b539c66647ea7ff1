/*
 * Switches a button between its looks: sprites change at once, while colours and scale glide over
 * several frames. Input events set flags, from which Follow picks a state; SetState then gives
 * each target its sprite and clears `settled_`, and OnUpdate calls Show until nothing moves any
 * more. Targets and scale remember what they wrote last and take a different value found there as
 * the new normal look. Sprites must be set before colours, because the disabled tint depends on
 * the sprite shown.
 */
#include "engine/ui/controls/button.h"

#include "engine/engine.h"
#include "engine/ui/label.h"
#include "engine/ui/skin.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr float kPerSecond = 22;  // speed of the transition between looks
constexpr float kNear = 0.004f;
constexpr const char* kOff = ".off";  // what the skin calls the look of a disabled "button.main": "button.main.off"

bool Near(Color a, Color b) {
  return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) + std::abs(a.a - b.a) < kNear;
}

}  // namespace

// ---- ButtonTarget

std::string& ButtonTarget::NormalSprite(const Sprite& sprite) {
  // A name other than the one shown last came from other code and becomes the normal one. Without
  // this test, a hover sprite would be taken for the normal look.
  if (sprite.sprite != shownSprite_) normalSprite_ = sprite.sprite;
  return normalSprite_;
}

void ButtonTarget::ShowSprite(ButtonState state, bool disableSelect) {
  const Ref<Sprite> sprite = node ? node->Get<Sprite>() : nullptr;
  if (!sprite) return;
  const std::string& normal = NormalSprite(*sprite);
  const bool unselected = !disableSelect && !unselectDisabledSprite.empty();
  const std::string off = normal + kOff;
  const bool hasOff = disabledSprite.empty() && Module<Skin>().Has(off);
  // Indexed by ButtonState, so the order must match the enum. A disabled button prefers
  // `unselectDisabledSprite`, then `disabledSprite`, then the skin's ".off" look; with none of
  // them it shows the normal sprite in grey.
  const std::string* const names[] = {&normal, &hoverSprite, &pressedSprite,
                                      unselected ? &unselectDisabledSprite
                                      : hasOff   ? &off
                                                 : &disabledSprite};
  const bool own = !names[std::size_t(state)]->empty();
  const std::string& name = own ? *names[std::size_t(state)] : normal;
  const bool changes = name != sprite->sprite, grey = state == ButtonState::Disabled && !own;
  sprite->sprite = shownSprite_ = name;
  if (greyed_ != grey) sprite->grey = greyed_ = grey;
  if (changes && pixelSnap) sprite->size = sprite->NaturalSize();
}

void ButtonTarget::SetNormalSprite(std::string sprite, ButtonState state) {
  if (const Ref<Sprite> own = node ? node->Get<Sprite>() : nullptr) {
    NormalSprite(*own) = std::move(sprite);
    // Keeps ShowSprite from taking the sprite still on screen for an outside change, which would
    // overwrite the new normal name.
    shownSprite_ = own->sprite;
    ShowSprite(state, true);
  }
}

bool ButtonTarget::ShowColor(ButtonState state, float part) {
  const Ref<Widget> widget = node ? node->Get<Widget>() : nullptr;
  if (!widget) return true;
  if (!(widget->color == shownColor_)) normalColor_ = widget->color;
  // What looks different by itself isn't faded as well.
  const Color tints[] = {{}, hover, pressed, shownSprite_.ends_with(kOff) ? Color() : disabled};
  const Color goal = normalColor_ * tints[std::size_t(state)], next = Lerp(widget->color, goal, part);
  const bool there = Near(next, goal);
  widget->color = shownColor_ = there ? goal : next;
  return there;
}

// ---- Button

ButtonTarget& Button::Target(engine::Node& node) {
  // The button's own node is always the first target.
  if (targets.empty()) targets.emplace_back().node = &Node();
  const Ref<engine::Node> wanted = &node;
  const auto found = std::ranges::find(targets, wanted, &ButtonTarget::node);
  if (found != targets.end()) return *found;
  // The returned reference points into the vector, so a later call that adds a target can
  // invalidate it.
  targets.emplace_back().node = wanted;
  return targets.back();
}

Ref<Label> Button::Caption() const { return Node().GetBelow<Label>(Include::All); }

void Button::SetNormalSprite(std::string sprite) { Target(Node()).SetNormalSprite(std::move(sprite), state_); }

bool Button::IsEnabled() const {
  const Ref<TouchArea> area = Node().Get<TouchArea>();
  return state_ != ButtonState::Disabled && area && area->Enabled();
}
void Button::SetIsEnabled(bool enabled) {
  if (const Ref<TouchArea> area = Node().Get<TouchArea>()) area->SetEnabled(enabled);
  // Enabling a button that is hovered or pressed leaves its state alone.
  if (enabled != (state_ != ButtonState::Disabled))
    SetState(enabled ? ButtonState::Normal : ButtonState::Disabled, false);
}

void Button::SetState(ButtonState state, bool immediate) {
  state_ = state;
  Target(Node());
  for (ButtonTarget& target : targets) target.ShowSprite(state, disableSelect);
  settled_ = false;
  if (immediate || !Running()) Show(1);
}

void Button::OnUpdate() {
  // Independent of the frame rate: at 60 frames per second each step covers 1 - exp(-22 / 60),
  // about 31% of the remaining way.
  if (!settled_) Show(1 - std::exp(-kPerSecond * Time().delta));
}

void Button::Show(float part) {
  settled_ = ShowScale(part);
  // `&=` doesn't short-circuit, so each target moves even if an earlier one hasn't arrived.
  for (ButtonTarget& target : targets) settled_ &= target.ShowColor(state_, part);
}

bool Button::ShowScale(float part) {
  const Vec3 now = Node().LocalScale();
  // Other code has changed the scale.
  if (!(now == shownScale_)) {
    ownScale_ = now;
    scale_ = 1;
  }
  const float goal = state_ == ButtonState::Pressed ? pressedScale : 1, next = Lerp(scale_, goal, part);
  // Stricter than for colours, as the whole way from 1 to 0.96 is only 0.04; here it ends within
  // 0.001.
  const bool there = std::abs(next - goal) < kNear / 4;
  scale_ = there ? goal : next;
  shownScale_ = ownScale_ * scale_;
  if (!(shownScale_ == now)) Node().SetLocalScale(shownScale_);
  return there;
}

void Button::OnDisable() {
  held_ = hovered_ = false;
  // Follow does nothing if the state stays the same, so Show(1) is still needed to finish a
  // transition under way.
  Follow();
  Show(1);
}

// ---- Button: input events

void Button::OnPress(const Pointer&, bool down) {
  held_ = down;
  Follow();
}
void Button::OnHover(bool over) {
  hovered_ = over;
  Follow();
}
void Button::OnDragOver(engine::Node& held) {
  if (&held != &Node()) return;
  held_ = true;
  Follow();
}
void Button::OnDragOut(engine::Node& held) {
  if (&held != &Node()) return;
  held_ = false;
  Follow();
}

void Button::Follow() {
  // Events still update the flags while disabled, but only SetState or SetIsEnabled leads out of
  // this state.
  if (state_ == ButtonState::Disabled) return;
  const ButtonState state = held_ ? ButtonState::Pressed : hovered_ ? ButtonState::Hover : ButtonState::Normal;
  if (state != state_) SetState(state, false);
}

}  // namespace engine
