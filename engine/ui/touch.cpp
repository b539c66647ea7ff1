/*
 * Finds the touch area under a pixel and converts between a node's units and the screen. TouchAt
 * asks the targets from front to back, and each brings the pixel into its own plane with
 * FromScreen before it compares it with its area, hole and clip. Nothing is kept between calls, so
 * the answer follows the tree as it is now.
 */
#include "engine/ui/touch.h"

#include "engine/engine.h"
#include "engine/render/screen.h"

#include <algorithm>

namespace engine {
namespace {

constexpr float kRim = 12;  // units that a finger may slide off the widget that it holds

bool In(Rect area, Vec2 p, float rim = 0) {
  return p.x >= area.x - rim && p.y >= area.y - rim && p.x <= area.x + area.width + rim &&
         p.y <= area.y + area.height + rim;
}

// From a node's coordinates to clip space.
Mat4 ToClip(const Node& node) {
  const Ref<Canvas> canvas = Canvas::Of(node);
  return canvas ? canvas->ToClip() * ToCanvas(*canvas, node) : Mat4();
}

}  // namespace

Rect TouchArea::Area() const {
  const Ref<Widget> widget = Node().Get<Widget>();
  if (!ownSize_) return widget ? widget->Area() : Rect();
  return {center_.x - size_.x / 2, center_.y - size_.y / 2, size_.x, size_.y};
}
Vec2 TouchArea::Center() const {
  const Rect area = Area();
  return {area.x + area.width / 2, area.y + area.height / 2};
}
void TouchArea::SetSize(Vec2 size) {
  // Read before `ownSize_` is set, while it may still be the widget's centre. For a widget from
  // (0, 0) to (100, 50) that is (50, 25), which then no longer follows the widget.
  center_ = Center();
  size_ = size;
  ownSize_ = true;
}
void TouchArea::SetCenter(Vec2 center) {
  size_ = Size();
  center_ = center;
  ownSize_ = true;
}

// The rim widens only the area; the hole and the clip stay exact. The clip holds two corners,
// hence the subtraction.
bool TouchTarget::Holds(Vec2 pixel, float rim) const {
  const Vec4 clip = shown.clip;
  const Vec2 point = FromScreen(area->Node(), pixel);
  return In(area->Area(), point, rim) && !(area->hole.width > 0 && In(area->hole, point)) &&
         In({clip.x, clip.y, clip.z - clip.x, clip.w - clip.y}, FromScreen(shown.canvas->Node(), pixel));
}

std::vector<TouchTarget> TouchTargets() {
  std::vector<TouchTarget> targets;
  for (const ShownWidget& shown : ShownWidgets())
    if (const Ref<TouchArea> area = shown.widget->Node().Get<TouchArea>(); area && area->Enabled())
      targets.push_back({area.get(), shown});
  return targets;
}

// The first hit from the front wins, so a widget in front of the held one takes the finger even
// within the rim.
Ref<TouchArea> TouchAt(Vec2 pixel, const Ref<TouchArea>& holds) {
  const auto targets = TouchTargets();
  const auto found = std::ranges::find_if(
      targets.rbegin(), targets.rend(),
      [&, held = holds.get()](const auto& target) { return target.Holds(pixel, target.area == held ? kRim : 0); });
  return found == targets.rend() ? nullptr : found->area;
}

Vec2 ToScreen(const Node& node, Vec2 point) {
  const Mat4 m = ToClip(node);
  const Screen& screen = Module<Screen>();
  const float w = m(3, 0) * point.x + m(3, 1) * point.y + m(3, 3);
  const auto at = [&](int row) { return ((m(row, 0) * point.x + m(row, 1) * point.y + m(row, 3)) / w + 1) / 2; };
  return {at(0) * float(screen.width), at(1) * float(screen.height)};
}

Vec2 FromScreen(const Node& node, Vec2 pixel) {
  const Mat4 m = ToClip(node);
  const Screen& screen = Module<Screen>();
  // Pixels become -1 to 1: 750 of 1000 gives 0.5.
  const float u = 2 * pixel.x / float(screen.width) - 1, v = 2 * pixel.y / float(screen.height) - 1;
  // Intersects the line of sight through the pixel with the node's plane: two equations for x and y.
  const float a = m(0, 0) - u * m(3, 0), b = m(0, 1) - u * m(3, 1), e = u * m(3, 3) - m(0, 3);
  const float c = m(1, 0) - v * m(3, 0), d = m(1, 1) - v * m(3, 1), f = v * m(3, 3) - m(1, 3);
  // Zero means that the plane is seen edge-on or has no extent. The point returned then is too far
  // away for ordinary areas.
  const float area = a * d - b * c;
  return area == 0 ? Vec2{1e30f, 1e30f} : Vec2{(e * d - b * f) / area, (a * f - e * c) / area};
}

}  // namespace engine
