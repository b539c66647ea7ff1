#pragma once

#include "engine/node.h"

#include <optional>

namespace engine {
class Canvas;
}

// Keeps its object on a canvas over something in the battle, after the camera has moved:
//
//   ScreenFollower& bar = *node->Add<ScreenFollower>();
//   bar.target = body;       // or `point`
//   bar.above = 2;           // metres
//   bar.beside = {0, 30};    // units
//   bar.top = 150;           // units; stays that far below the upper edge, where other things are shown
//   bar.bottom = 150;        // units; the point counts as that far above the lower edge, at least
//   bar.clear = {100, 52};   // units; half of the area around the crosshair over which it rises
//   bar.rim = {15, 15};      // stays that far inside the screen; otherwise it goes when what it follows isn't seen
class ScreenFollower : public engine::Component {
public:
  static constexpr std::string_view kName = "ScreenFollower";
  Ref<engine::Node> target;  // if empty, `point` is used
  engine::Vec3 point;
  float above = 0;
  float top = 0, bottom = 0;
  engine::Vec2 beside;
  std::optional<engine::Vec2> clear;
  std::optional<engine::Vec2> rim;     // units, at the sides and at top and bottom
  std::optional<engine::Vec2> unseen;  // position while the target isn't visible, as fractions of the screen

  float Distance() const { return distance_; }  // metres from the camera to the target; negative behind the camera
  void OnLateUpdate() override { Place(); }
  void Place();  // now

private:
  engine::Vec2 KeepOver(engine::Vec2 place) const;
  engine::Vec2 KeepInside(engine::Vec2 place, engine::Vec2 half) const;
  Ref<engine::Canvas> canvas_;  // its canvas; found once
  float distance_ = 0;
};
