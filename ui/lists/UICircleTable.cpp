/*
 * Spreads child nodes around a centre, with x from the sine and y from the cosine, so that 0
 * degrees is at the top. Refresh makes a circle and can turn the children; ExecuteSetPos makes an
 * ellipse. Both replace childTrans, and SetChildPos alone places whatever was collected last.
 */
#include "ui/lists/UICircleTable.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kRadians = 0.017453292f;

}  // namespace

void UICircleTable::Collect(const std::string& name) {
  childTrans.clear();
  for (engine::Node* child : Node().Children())
    if (child->name.starts_with(name) && (child->ActiveSelf() || !hideInactive)) childTrans.push_back(child);
}

void UICircleTable::Refresh() {
  Collect({});
  // Four children get 90 degrees each. Without children the loop doesn't run, so the division by
  // zero has no effect.
  const float step = baseOnChildCnt ? 360 / float(childTrans.size()) : angle;
  for (std::size_t i = 0; i < childTrans.size(); ++i) {
    engine::Node& child = *childTrans[i];
    const float degrees = float(i) * step, radians = degrees * kRadians;
    child.SetLocalPosition({radius * std::sin(radians), radius * std::cos(radians), 0});
    if (!syncAngle) {
      child.SetLocalEuler({});
      continue;
    }
    std::vector<Ref<UICircleSyncAngle>> marked;
    child.Collect(marked, engine::Include::All);
    if (marked.empty()) child.SetLocalEuler({0, 0, -degrees});
    // Marked nodes turn in place of the child, whose own rotation is then left alone.
    for (const auto& mark : marked) mark->Node().SetLocalEuler({0, 0, -degrees});
  }
}

void UICircleTable::ExecuteSetPos() {
  ResetChild();
  SetChildPos();
}

void UICircleTable::ResetChild() { Collect(childName); }

void UICircleTable::SetChildPos() {
  const std::size_t count = childTrans.size();
  for (std::size_t i = 0; i < count; ++i) {
    // An odd count starts half a step on: 3 children stand at 60, 180 and 300 degrees, 4 at 0, 90,
    // 180 and 270, before startAngle.
    const float step = 360 / float(count), degrees = (count % 2 ? step / 2 : 0) + float(i) * step + startAngle;
    const float x = radius * std::sin(degrees * kRadians);
    if (childTrans[i]) childTrans[i]->SetLocalPosition({x, GetRadiusFactor(degrees * kRadians, x), 0});
  }
}

float UICircleTable::GetRadiusFactor(float angle, float x) const {
  const float up = std::cos(angle);
  if (radius_B <= 0) return radius * up;
  // The height of the ellipse at x: with radius 100, radius_B 50 and x 60 it is 50 * 0.8 = 40. The
  // max keeps rounding at the outer ends from giving the root of a negative number.
  const float y = radius_B * std::sqrt(std::max(1 - x * x / (radius * radius), 0.0f));
  return up < 0 ? -y : y;
}
