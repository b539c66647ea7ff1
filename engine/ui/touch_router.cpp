/*
 * Turns touches, mouse and keys into calls of the TouchHandlers on nodes. In the input phase Step
 * feeds each touch to its entry in `fingers_`, which Begin makes, Move and StartDrag update, and
 * End receives after its removal. Then it looks after resting and lost fingers, the mouse and the
 * keys. Notify reaches the handlers of one node, while FindUpwards searches its parents too.
 * Handlers may change the tree, so nodes are kept as Refs and checked again between calls.
 */
#include "engine/ui/touch_router.h"

#include "base/Guard.h"
#include "engine/engine.h"
#include "engine/input.h"

#include <algorithm>
#include <limits>

namespace engine {
namespace {

constexpr int kMouse = 0;                                              // the finger that is the left mouse button
constexpr float kDragThreshold = 12;                                   // units that a finger may move before it drags
constexpr double kDoubleClick = 0.35, kTooltip = 1, kLookAgain = 0.1;  // seconds

TouchHandler* HandlerOf(Component* component) { return dynamic_cast<TouchHandler*>(component); }

// Calls the handlers of a node, which may change anything. Events that end something go to disabled handlers too.
enum class To { Enabled, All };
template <class F> void Notify(const Ref<Node>& node, F event, To target = To::Enabled) {
  if (!node) return;
  // Collected first, since a handler may add or remove components during the loop. A Ref whose
  // component is gone by its turn is skipped.
  std::vector<Ref<Component>> handlers;
  for (Component* component : node->Components())
    if (HandlerOf(component) && (target == To::All || component->Enabled())) handlers.push_back(component);
  for (const Ref<Component>& component : handlers)
    if (component) Guard(component->Type().name, [&] { event(*HandlerOf(component.get())); });
}

// The first node, from this one upwards, with a handler that wants it.
template <class F> Ref<Node> FindUpwards(const Ref<Node>& from, F wants) {
  for (Node* node = from.get(); node; node = node->Parent().get())
    for (Component* component : node->Components())
      if (component->Enabled() && HandlerOf(component) && wants(*HandlerOf(component))) return node;
  return {};
}

Ref<Node> NodeOf(const Ref<TouchArea>& area) { return area ? &area->Node() : nullptr; }
Ref<TouchArea> AreaOf(const Ref<Node>& node) { return node ? node->Get<TouchArea>() : nullptr; }

bool CanHold(const Ref<Node>& node) {
  const Ref<TouchArea> area = AreaOf(node);
  // A widget scaled to nothing can't keep a finger, even if it still runs.
  return area && area->Running() && area->Node().WorldScale().x != 0;
}

float PixelsPerUnit(const Node& node) {
  const Ref<Canvas> canvas = Canvas::Of(node);
  return canvas ? canvas->PixelsPerUnit() : 1;
}

}  // namespace

TouchRouter::TouchRouter(Engine& engine) {
  Module<Input>();  // created first, so that it handles its events first
  engine.At(Phase::Input, [this] { Step(); });
}

void TouchRouter::Step() {
  const std::span<const Touch> now = Module<Input>().Touches();
  // Works on a copy, so that nothing a handler does can change the list during the loop.
  for (const Touch& touch : std::vector<Touch>(now.begin(), now.end())) {
    if (touch.phase == TouchPhase::Began) Begin(touch);
    const auto finger = std::ranges::find(fingers_, touch.finger, &Finger::id);
    // A touch that began on free ground has no entry and is ignored until it is lifted.
    if (finger == fingers_.end() || touch.phase == TouchPhase::Began) continue;
    if (!(touch.position == finger->last)) Move(*finger, touch);
    if (touch.phase < TouchPhase::Ended) continue;
    // Taken out before End, so that IsHeld no longer counts this finger when the handlers run.
    Finger ended = std::move(*finger);
    fingers_.erase(finger);
    End(std::move(ended), touch.position, touch.phase == TouchPhase::Ended);
  }
  for (std::size_t i = 0; i < fingers_.size(); ++i) Rest(fingers_[i]);
  // Ends touches whose widgets were hidden or disabled.
  for (std::size_t i = 0; i < fingers_.size();) {
    const Finger& finger = fingers_[i];
    // Once another node has taken the drag, that node has to stay active, and the pressed widget
    // may vanish meanwhile.
    const bool holds = finger.drags && finger.drags != finger.held ? finger.drags->Active() : CanHold(finger.held);
    if (holds) {
      ++i;
      continue;
    }
    Finger lost = std::move(fingers_[i]);
    fingers_.erase(fingers_.begin() + std::ptrdiff_t(i));
    // Not lifted, so there is neither a click nor a drop.
    End(lost, lost.last, false);
  }
  StepMouse();
  StepKeys();
}

// ---- TouchRouter: fingers

void TouchRouter::Begin(const Touch& touch) {
  const Ref<Node> node = NodeOf(TouchAt(touch.position));
  HideTooltip();
  // A press on free ground clears the selection.
  Select(node);
  if (!node) return;
  Finger finger{touch.finger, touch.position, touch.position, node, node, {}};
  finger.restedAt = Time().now + kTooltip;
  finger.clicks = !FindUpwards(node, [](const TouchHandler& handler) { return handler.StopsAtTouch(); });
  // Added before the handlers run, so that IsHeld already counts this finger.
  fingers_.push_back(std::move(finger));
  Notify(node, [&](TouchHandler& handler) { handler.OnPress({touch.finger, touch.position, {}}, true); });
}

void TouchRouter::Move(Finger& finger, const Touch& touch) {
  const Ref<Node> node = finger.drags ? finger.drags : finger.held;
  if (!node) return;
  const float unit = 1 / PixelsPerUnit(*node);
  const Pointer pointer{finger.id, touch.position, (touch.position - finger.last) * unit};
  // Measured from the press and not from the last step, so slow movement adds up too. At 2 pixels
  // in a unit, a drag needs more than 24 pixels.
  const Vec2 way = (touch.position - finger.from) * unit;
  finger.last = touch.position;
  if (finger.drags)
    Notify(finger.drags, [&](TouchHandler& handler) { handler.OnDrag(pointer); });
  else if (Length(way) > kDragThreshold)
    StartDrag(finger, pointer, way);
  if (!finger.drags || finger.drags == finger.held) Slide(finger);
}

void TouchRouter::StartDrag(Finger& finger, Pointer pointer, Vec2 way) {
  const Ref<Node> taker =
      FindUpwards(finger.held, [way](const TouchHandler& handler) { return handler.TakesDrag(way); });
  // Without a taker the finger may still click, and Move asks again while it stays beyond the
  // threshold.
  if (!taker) return;
  finger.clicks = false;
  HideTooltip();
  // The pressed widget learns that it has lost the press. Clearing `pressed` keeps End from
  // releasing it a second time or dropping it somewhere.
  if (taker != finger.held && std::exchange(finger.pressed, false))
    Notify(finger.held, [&](TouchHandler& handler) { handler.OnPress(pointer, false); }, To::All);
  if (std::ranges::find(fingers_, taker, &Finger::drags) != fingers_.end()) {
    finger.from = pointer.position;  // from here it goes on when the other one is lifted
    return;
  }
  // Move calls this only beyond 12 units, so the factor below is positive: a way of 30 gives 30 *
  // (1 - 12 / 30) = 18.
  finger.drags = taker;
  // Includes most of the movement before the drag was recognised, which is long for quick flicks.
  pointer.delta = way * (1 - kDragThreshold / Length(way));
  Notify(finger.drags, [&](TouchHandler& handler) { handler.OnDragStart(pointer); });
  Notify(finger.drags, [&](TouchHandler& handler) { handler.OnDrag(pointer); });
}

void TouchRouter::Slide(Finger& finger) {
  // `over` starts as the held node, so a finger that stays within its rim causes no calls.
  const Ref<Node> held = finger.held, node = NodeOf(TouchAt(finger.last, AreaOf(held)));
  if (node == finger.over || !held) return;
  Notify(finger.over, [&](TouchHandler& handler) { handler.OnDragOut(*held); });
  finger.over = node;
  Notify(node, [&](TouchHandler& handler) { handler.OnDragOver(*held); });
}

// Who has read the tooltip of a button doesn't press it by lifting the finger. The mouse shows it without a press.
void TouchRouter::Rest(Finger& finger) {
  if (finger.id == kMouse || !finger.clicks || finger.over != finger.held || Time().now < finger.restedAt) return;
  // Asked once for each press. If no handler shows a tooltip, lifting the finger still clicks.
  finger.restedAt = std::numeric_limits<double>::infinity();
  finger.clicks = !ShowTooltip(finger.held);
}

void TouchRouter::End(Finger finger, Vec2 position, bool lifted) {
  if (finger.id != kMouse) HideTooltip();
  // Looked up before the handlers run, as they may move or hide widgets.
  const Ref<Node> held = finger.held, reached = lifted ? NodeOf(TouchAt(position, AreaOf(held))) : nullptr;
  const Pointer pointer{finger.id, position, {}};
  Notify(finger.drags, [&](TouchHandler& handler) { handler.OnDragEnd(pointer); }, To::All);
  if (finger.pressed) Notify(held, [&](TouchHandler& handler) { handler.OnPress(pointer, false); }, To::All);
  if (!held || !reached) return;
  if (reached == held && finger.clicks) Click(*held, pointer);
  // Drops only where Slide has announced the finger, and not after a parent took the drag, which
  // cleared `pressed`.
  if (reached != held && reached == finger.over && finger.pressed)
    Notify(reached, [&](TouchHandler& handler) { handler.OnDrop(*held); });
}

void TouchRouter::Click(Node& node, const Pointer& pointer) {
  const Ref<Node> clicked = &node;
  const bool again = clicked_ == clicked && Time().now - clickedAt_ < kDoubleClick;
  // Forgotten after a double click, so that a third click starts anew: of clicks at 0, 0.2 and 0.4
  // seconds only the second is double.
  clicked_ = again ? nullptr : clicked;
  clickedAt_ = Time().now;
  Notify(clicked, [&](TouchHandler& handler) { handler.OnClick(pointer); });
  if (again) Notify(clicked, [&](TouchHandler& handler) { handler.OnDoubleClick(pointer); });
}

// Presses, releases and clicks without a finger, so IsHeld and the selection stay as they were.
// The pointer is at the node's origin, and a node that its handlers removed isn't clicked.
void TouchRouter::Press(Node& node) {
  const Ref<Node> pressed = &node;
  const Pointer pointer{0, ToScreen(node), {}};
  Notify(pressed, [&](TouchHandler& handler) { handler.OnPress(pointer, true); });
  Notify(pressed, [&](TouchHandler& handler) { handler.OnPress(pointer, false); }, To::All);
  if (pressed) Click(*pressed, pointer);
}

bool TouchRouter::IsHeld(const Node& node) const {
  return std::ranges::any_of(fingers_, [&node](const Finger& finger) {
    return (finger.held && finger.held->IsBelow(node)) || (finger.drags && finger.drags->IsBelow(node));
  });
}

bool TouchRouter::IsOver(int finger) const {
  const auto touches = Module<Input>().Touches();
  const auto touch = std::ranges::find(touches, finger, &Touch::finger);
  if (touch != touches.end()) return bool(TouchAt(touch->position));
  // Finger 0 is also the mouse, which counts without a pressed button once it has moved.
  return finger == 0 && hasMouse_ && !Module<Input>().captured && TouchAt(mouse_);
}

// ---- TouchRouter: mouse and keys

// A captured mouse has no cursor, so the widgets at its last place get nothing.
void TouchRouter::StepMouse() {
  const Input& input = Module<Input>();
  const bool moved = !(input.Mouse() == mouse_);
  mouse_ = input.Mouse();
  hasMouse_ = hasMouse_ || moved;
  if (!hasMouse_) return;
  if (const float steps = input.Wheel(); steps != 0 && !input.captured)
    Guard("OnWheel", [&] {
      // The handler that returns true uses up the wheel, so parents get it only if the inner ones
      // decline.
      FindUpwards(NodeOf(TouchAt(mouse_)), [steps](TouchHandler& handler) { return handler.OnWheel(steps); });
    });

  const double now = Time().now;
  if (moved || now >= looksAgain_) {  // widgets below a resting mouse may change too
    looksAgain_ = now + kLookAgain;
    const Ref<Node> node = input.Focused() && !input.captured ? NodeOf(TouchAt(mouse_)) : nullptr;
    if (node != hovered_) {
      HideTooltip();
      Notify(std::exchange(hovered_, node), [](TouchHandler& handler) { handler.OnHover(false); }, To::All);
      Notify(node, [](TouchHandler& handler) { handler.OnHover(true); });
    }
    if (moved) hoveredAt_ = now;  // movement delays the tooltip, but doesn't hide it
  }
  // ShowTooltip sets `tooltip_` even if no handler shows one, so the node isn't asked again at
  // each step.
  if (!tooltip_ && hovered_ && now - hoveredAt_ >= kTooltip) ShowTooltip(hovered_);
}

bool TouchRouter::ShowTooltip(const Ref<Node>& node) {
  HideTooltip();
  tooltip_ = node;
  bool shown = false;
  // No handler is skipped after one has shown something, as `|=` evaluates its right side each
  // time.
  Notify(node, [&](TouchHandler& handler) { shown |= handler.OnTooltip(true); });
  return shown;
}

void TouchRouter::HideTooltip() {
  hoveredAt_ = Time().now;
  Notify(std::exchange(tooltip_, nullptr), [](TouchHandler& handler) { handler.OnTooltip(false); }, To::All);
}

void TouchRouter::Select(Ref<Node> node) {
  if (node == selected_) return;
  Notify(std::exchange(selected_, node), [](TouchHandler& handler) { handler.OnSelect(false); }, To::All);
  Notify(node, [](TouchHandler& handler) { handler.OnSelect(true); });
}

void TouchRouter::StepKeys() {
  // A node that is no longer active gets OnSelect(false) and no more keys.
  if (selected_ && !selected_->Active()) Select({});
  if (!selected_) return;
  const Input& input = Module<Input>();
  // A handler may move the selection here. The keys and text that follow then go to the new node,
  // or nowhere if there is none.
  for (int code = 1; code < key::Count; ++code)
    if (input.Pressed(code)) Notify(selected_, [code](TouchHandler& handler) { handler.OnKey(code); });
  if (const std::string text = input.Text(); !text.empty())
    Notify(selected_, [&text](TouchHandler& handler) { handler.OnText(text); });
}

}  // namespace engine
