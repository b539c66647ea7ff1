#pragma once

#include "core/state/RunDatas.h"
#include "engine/node.h"

namespace engine {
class Widget;
}

// How large the battle's map is drawn now.
struct MapView : RunDatas<MapView> {
  static constexpr float kSmall = 256, kLarge = 575;  // units; the large one ends above the vehicle's panel
  float size = kSmall;
  bool Enlarged() const { return size > kSmall; }
  // Whether it leaves room for a panel of this width at the right side of `frame`, the root of a HudPanel.
  bool LeavesRoom(const engine::Node& frame, float width) const;
};

// Keeps its object, which is in the middle of the map, at the map position of something in the battle, for any size of
// the map:
//
//   MapMarker& marker = *node->Add<MapMarker>();
//   marker.target = vehicle;   // or `point`
class MapMarker : public engine::Component {
public:
  static constexpr std::string_view kName = "MapMarker";
  Ref<engine::Node> target;  // if empty, `point` is used
  engine::Vec3 point;

  static engine::Vec3 ToMap(engine::Vec3 world);  // units from the map's middle
  static engine::Vec3 ToWorld(engine::Vec2 map);  // and back; on the ground plane
  // Places a widget of the map as a line between two places of the battle. `longer`: units beyond its ends, together.
  static void LayLine(engine::Widget& line, engine::Vec3 from, engine::Vec3 to, float width, float longer = 0);
  void OnEnable() override { Place(); }
  void OnLateUpdate() override { Place(); }
  void Place();
};
