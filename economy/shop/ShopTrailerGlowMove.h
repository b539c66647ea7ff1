#pragma once

#include "base/Callback.h"
#include "engine/component.h"
#include "engine/math/types.h"

// Moves its object along a curve, such as a purchase on its way to the storage:
//
//   mGlow->GetOrAdd<ShopTrailerGlowMove>()->Play(from, middle, to, {*this, [this] { … }});
class ShopTrailerGlowMove : public engine::Component {
public:
  static constexpr std::string_view kName = "ShopTrailerGlowMove";

  // Positions in world space. A second call during the movement replaces the positions and keeps the elapsed time.
  void Play(engine::Vec3 origin, engine::Vec3 middle, engine::Vec3 destination, VoidFunctionCallback onEnd = {});
  static engine::Vec3 BezierCurve(engine::Vec3 p0, engine::Vec3 p1, engine::Vec3 p2, float t);

  void OnUpdate() override;
  void OnDisable() override {  // the next flight begins at its start
    timer_ = 0;
    isStart_ = false;
  }

  float endTime = 0.4f;  // s

private:
  engine::Vec3 originPosition_, middlePosition_, desPosition_;
  float timer_ = 0;
  bool isStart_ = false;
  VoidFunctionCallback onEndMoveCallback_;
};
