#include "battle/hud/parts/MapMarker.h"

#include "scene/EnvorimentSetter.h"

engine::Vec3 MapMarker::ToMap(engine::Vec3 world) {
  return EnvorimentSetter::GetNormlizedMapPos(world) * MapView::Ins().size;
}
engine::Vec3 MapMarker::ToWorld(engine::Vec2 map) {
  const float scale = 1 / MapView::Ins().size;
  return EnvorimentSetter::GetNormlizedWorldPos({map.x * scale, map.y * scale, 0});
}

void MapMarker::Place() {
  if (target) point = target->Position();
  Node().SetLocalPosition(ToMap(point));
}
