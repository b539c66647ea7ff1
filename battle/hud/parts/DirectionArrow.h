#pragma once

#include "engine/node.h"

// An arrow on a circle around the crosshair, which points to a place of the battle: up is where the camera looks.
class DirectionArrow {
public:
  DirectionArrow() = default;
  explicit DirectionArrow(const Ref<engine::Node>& object) : mObject(object) {}
  void PointTo(engine::Vec3 place, float seconds);
  void Hide();

private:
  Ref<engine::Node> mObject;
};
