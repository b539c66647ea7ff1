/*
 * Moves a node along a quadratic curve: Play stores the points and starts, OnUpdate advances until
 * endTime and then calls back.
 */
#include "economy/shop/ShopTrailerGlowMove.h"

#include "engine/engine.h"
#include "engine/node.h"

void ShopTrailerGlowMove::Play(engine::Vec3 origin, engine::Vec3 middle, engine::Vec3 destination,
                               VoidFunctionCallback onEnd) {
  originPosition_ = origin;
  middlePosition_ = middle;
  desPosition_ = destination;
  onEndMoveCallback_ = std::move(onEnd);
  Node().SetPosition(origin);
  Node().SetActive(true);
  isStart_ = true;
}

engine::Vec3 ShopTrailerGlowMove::BezierCurve(engine::Vec3 p0, engine::Vec3 p1, engine::Vec3 p2, float t) {
  const float left = 1 - t;
  // The weights add up to 1: halfway they are 0.25, 0.5 and 0.25.
  return p0 * (left * left) + p1 * (2 * t * left) + p2 * (t * t);
}

void ShopTrailerGlowMove::OnUpdate() {
  if (!isStart_) return;
  timer_ += engine::Time().delta;
  const bool arrived = timer_ >= endTime;
  Node().SetPosition(arrived ? desPosition_
                             : BezierCurve(originPosition_, middlePosition_, desPosition_, timer_ / endTime));
  if (!arrived) return;
  // Reset before the callback, so that a flight started from there isn't stopped here.
  timer_ = 0;
  isStart_ = false;
  onEndMoveCallback_();
}
