#include "economy/shop/ShopTrailerGlowMove.h"

#include "engine/engine.h"
#include "engine/node.h"

void ShopTrailerGlowMove::Play(engine::Vec3 origin, engine::Vec3 middle, engine::Vec3 destination,
                               VoidFunctionCallback onEnd) {
  mOriginPosition = origin;
  mMiddlePosition = middle;
  mDesPosition = destination;
  OnEndMoveCallback = std::move(onEnd);
  Node().SetPosition(origin);
  Node().SetActive(true);
  isStart = true;
}

engine::Vec3 ShopTrailerGlowMove::BezierCurve(engine::Vec3 p0, engine::Vec3 p1, engine::Vec3 p2, float t) {
  const float left = 1 - t;
  return p0 * (left * left) + p1 * (2 * t * left) + p2 * (t * t);
}

void ShopTrailerGlowMove::OnUpdate() {
  if (!isStart) return;
  timer += engine::Time().delta;
  const bool arrived = timer >= endTime;
  Node().SetPosition(arrived ? mDesPosition
                             : BezierCurve(mOriginPosition, mMiddlePosition, mDesPosition, timer / endTime));
  if (!arrived) return;
  timer = 0;
  isStart = false;
  OnEndMoveCallback();
}
