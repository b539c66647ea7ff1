#include "engine/ui/scroll/scroll_view.h"

#include "engine/engine.h"
#include "engine/ui/scroll/follow_end.h"
#include "engine/ui/scroll/scroll_bar.h"
#include "engine/ui/touch.h"

#include <algorithm>
#include <cmath>

namespace engine {
namespace {

constexpr float kFriction = 2.6f;  // exponent of the decay of the speed per second after a fling
constexpr float kPullBack = 14;    // strength of the pull back from beyond the end
constexpr float kElastic = 0.4f;   // share of the finger's movement that the content follows there
constexpr float kSlowest = 12;     // units a second; it stops below this speed
constexpr float kFling = 120;      // above this speed, a touch only stops the scrolling
constexpr float kWheelStep = 110;  // units
constexpr float kWheelStrength = 16;
constexpr float kArrivalDistance = 0.4f;  // units; closer counts as arrived

}  // namespace

Ref<Widget> ScrollView::Content() const {
  const Ref<engine::Node> child = Node().Child(0);
  return child ? child->Get<Widget>() : nullptr;
}

Vec2 ScrollView::LargestOffset() const {
  const Ref<Widget> view = View(), content = Content();
  if (!view || !content) return {};
  const Vec2 more = content->size + margin * 2 - view->size;
  return OnlyAlong({std::max(more.x, 0.0f), std::max(more.y, 0.0f)});
}

Vec2 ScrollView::Within(Vec2 offset) const {
  const Vec2 most = LargestOffset();
  return {Clamp(offset.x, 0.0f, most.x), Clamp(offset.y, 0.0f, most.y)};
}

// Whether a drag moves or loads anything.
static bool HasMore(const ScrollView& view) {
  const Vec2 most = view.LargestOffset();
  return most.x > kArrivalDistance || most.y > kArrivalDistance || view.onDragFinished;
}

bool ScrollView::ShowsEnd() const {
  const Vec2 most = LargestOffset();
  return offset_.x >= most.x - kArrivalDistance && offset_.y >= most.y - kArrivalDistance;
}

Vec2 ScrollView::OffsetToCenter(const class Node& inside) const {
  const Ref<Widget> view = View(), widget = inside.Get<Widget>();
  if (!view || !widget) return offset_;
  const Rect window = view->Area(), own = widget->Area();
  Vec2 way{own.x + own.width / 2 - window.x - window.width / 2, window.y + window.height / 2 - own.y - own.height / 2};
  for (const class Node* node = &inside; node && node != &Node(); node = node->Parent().get())
    way = way + Vec2{node->LocalPosition().x, -node->LocalPosition().y};
  return OnlyAlong(offset_ + way * (fromEnd ? -1 : 1));
}

Vec2 ScrollView::OffsetToShow(const class Node& inside) const {
  const Ref<Widget> view = View();
  if (!view || !inside.Get<Widget>()) return offset_;
  const Vec2 middle = OffsetToCenter(inside);
  const auto beyond = [&middle](Vec2 offset) { return offset.x + offset.y - middle.x - middle.y; };  // along the view
  const auto beginning = [&](const class Node& node) {
    return OffsetToCenter(node) + OnlyAlong(view->size - node.Get<Widget>()->size) * 0.5f;
  };
  Vec2 best = beginning(inside);
  if (std::abs(beyond(offset_)) <= beyond(best) + 1) return offset_;
  for (const class Node* beside : inside.Parent()->Children()) {
    if (!beside->Active() || !beside->Get<Widget>()) continue;
    const Vec2 offset = beginning(*beside);
    if (beyond(offset) >= 0 && beyond(offset) < beyond(best)) best = offset;
  }
  return best;
}

Vec2 ScrollView::RestingOffset() const { return Within(offset_ + speed_ * (1 / kFriction)); }

void ScrollView::SetOffset(Vec2 offset) {
  EndSpring(false);
  offset_ = Within(offset);
  speed_ = {};
  Place();
  if (const Ref<FollowEnd> follows = Node().Get<FollowEnd>()) follows->Look();
}

void ScrollView::SpringTo(Vec2 offset, float strength, Callback<void(bool)> onEnd) {
  EndSpring(false);
  goal_ = OnlyAlong(offset);
  strength_ = strength;
  onSprung_ = std::move(onEnd);
  springing_ = true;
  speed_ = {};
}

void ScrollView::EndSpring(bool arrived) {
  if (std::exchange(springing_, false)) std::exchange(onSprung_, {})(arrived);
}

void ScrollView::OnLateUpdate() {
  Module<WidgetLayer>().Arrange();  // widgets that were shown or filled in this frame get their size
  const float seconds = Time().delta;
  const bool moved = Moving();
  if (dragging_) {
    const float newest = std::min(seconds * 20, 1.0f);  // a finger that rests before it is lifted causes no fling
    if (seconds > 0) speed_ = speed_ * (1 - newest) + std::exchange(dragged_, {}) * (newest / seconds);
  } else if (seconds > 0) {
    Drift(seconds);
  }
  Place();
  if (moved && !Moving()) onStoppedMoving();
}

void ScrollView::Drift(float seconds) {
  if (Module<TouchRouter>().IsHeld(Node())) {
    speed_ = {};
    return EndSpring(false);
  }
  if (springing_) {
    const Vec2 goal = Within(goal_), rest = goal - offset_;
    offset_ = Length(rest) < kArrivalDistance ? goal : offset_ + rest * (1 - std::exp(-strength_ * seconds));
    if (offset_ == goal) EndSpring(true);
    return;
  }
  const float kept = std::exp(-kFriction * seconds);
  offset_ = offset_ + speed_ * ((1 - kept) / kFriction);
  speed_ = speed_ * kept;
  if (Length(speed_) < kSlowest) speed_ = {};
  // Beyond the end, the content is pulled back and quickly loses its speed.
  const Vec2 inside = Within(offset_), beyond = offset_ - inside;
  if (beyond == Vec2{}) return;
  const float left = std::exp(-kPullBack * seconds);
  offset_ = Length(beyond) < kArrivalDistance ? inside : inside + beyond * left;
  if (beyond.x != 0) speed_.x *= left;
  if (beyond.y != 0) speed_.y *= left;
}

void ScrollView::Place() {
  const Ref<Widget> view = View(), content = Content();
  if (!view || !content) return;
  const Rect window = view->Area();
  const Vec2 size = content->size;
  // Position of the content along one axis: its lower end, relative to the window's.
  const auto corner = [&](bool y, float whole, float own, float edge, float at, float offset) {
    const bool startsHigh = y != fromEnd;  // at the top or the right
    // Content with nothing but a scroll bar beside it begins where the view does, as what is above and below it.
    if (!Along(y)) return !y && whole > own && whole - own <= kScrollBar ? 0 : (whole - own) * 0.5f;
    const float free = std::max(whole - own - 2 * edge, 0.0f) * at;
    return startsHigh ? whole - own - edge - free + offset : edge + free - offset;
  };
  const Vec2 low{corner(false, window.width, size.x, margin.x, align, offset_.x),
                 corner(true, window.height, size.y, margin.y, align, offset_.y)};
  const Vec3 was = content->Node().LocalPosition();
  const Vec3 place{window.x + low.x + content->pivot.x * size.x, window.y + low.y + content->pivot.y * size.y, was.z};
  if (!(place == was)) content->Node().SetLocalPosition(place);
  // Without anything to scroll, fingers beside the entries reach what is behind, such as the vehicle in the hall.
  if (const Ref<TouchArea> area = Node().Get<TouchArea>()) area->SetEnabled(HasMore(*this));
}

void ScrollView::OnDisable() {
  speed_ = {};
  dragging_ = false;
  EndSpring(false);
  offset_ = Within(offset_);
  Place();
}

// ---- ScrollView: input events

bool ScrollView::TakesDrag(Vec2 way) const {
  if (!HasMore(*this)) return false;  // a finger that slips still presses its button
  return movement == Scrolling::Free || (movement == Scrolling::Vertical) == (std::abs(way.y) >= std::abs(way.x));
}

void ScrollView::OnDragStart(const Pointer&) {
  dragging_ = true;
  EndSpring(false);
  speed_ = dragged_ = {};
  onDragStarted();
}

void ScrollView::OnDrag(const Pointer& pointer) {
  if (!dragging_) return;  // the view was disabled during the drag
  const float back = fromEnd ? -1 : 1;
  Vec2 way = OnlyAlong({-pointer.delta.x * back, pointer.delta.y * back});
  const Vec2 beyond = offset_ + way - Within(offset_ + way);
  if (beyond.x * way.x > 0) way.x *= kElastic;
  if (beyond.y * way.y > 0) way.y *= kElastic;
  offset_ = offset_ + way;
  dragged_ = dragged_ + way;
}

void ScrollView::OnDragEnd(const Pointer&) {
  if (!std::exchange(dragging_, false)) return;
  onDragFinished();
}

bool ScrollView::OnWheel(float steps) {
  const Vec2 most = LargestOffset();
  if (most == Vec2{}) return false;
  const float way = -steps * kWheelStep * (fromEnd ? -1 : 1);
  const Vec2 from = springing_ ? goal_ : offset_;
  SpringTo(Within(most.y > 0 ? Vec2{from.x, from.y + way} : Vec2{from.x + way, from.y}), kWheelStrength);
  return true;
}

bool ScrollView::StopsAtTouch() const { return !dragging_ && Length(speed_) > kFling; }

}  // namespace engine
