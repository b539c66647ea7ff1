/*
 * Converts between world and map positions, and places markers and lines on the map.
 */
#include "battle/hud/parts/MapMarker.h"

#include "engine/math/trig.h"
#include "engine/ui/widget.h"
#include "scene/EnvorimentSetter.h"

bool MapView::LeavesRoom(const engine::Node& frame, float width) const {
  constexpr float kPhrasesEnd = 812, kEdge = 22;  // units from the left, and from the right
  const auto all = frame.Get<engine::Widget>();
  // A frame 1200 wide leaves 878 units beside a width of 300, which is enough. A map that isn't
  // enlarged always leaves room.
  return !Enlarged() || (all && all->size.x - kEdge - width >= kPhrasesEnd);
}

engine::Vec3 MapMarker::ToMap(engine::Vec3 world) {
  return EnvorimentSetter::GetNormlizedMapPos(world) * MapView::Ins().size;
}
engine::Vec3 MapMarker::ToWorld(engine::Vec2 map) {
  const float scale = 1 / MapView::Ins().size;
  return EnvorimentSetter::GetNormlizedWorldPos({map.x * scale, map.y * scale, 0});
}

void MapMarker::LayLine(engine::Widget& line, engine::Vec3 from, engine::Vec3 to, float width, float longer) {
  const engine::Vec3 start = ToMap(from), end = ToMap(to), way = end - start;
  line.size = {Length(way) + longer, width};
  // The line is placed by its middle, so `longer` adds half its length at each end.
  line.Node().SetLocalPosition((start + end) * 0.5f);
  line.Node().SetLocalEuler({0, 0, trig::Atan2(way.y, way.x) * trig::kDegrees});
}

void MapMarker::Place() {
  // Without a target, the marker stays at the last `point`.
  if (target) point = target->Position();
  Node().SetLocalPosition(ToMap(point));
}
