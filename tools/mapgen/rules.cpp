#include "tools/mapgen/map.h"

#include <algorithm>
#include <cmath>

// What the map forbids and offers: its border, water too deep for tracks, and where vehicles appear.
//
//   border margin=14              # nobody gets closer to the edge
//   spawn name at=200,190 range=6 # in any number
namespace mapgen {
namespace {

Json Wall(const std::string& name, Vec3 at, Vec3 size, float turn = 0) {
  Json node = Node(name, at, turn);
  node["components"]["BoxCollider"] = {{"size", modelling::Numbers(size)}};
  return node;
}

Json Group(const std::string& name, int layer, Json children) {
  Json node = Node(name, {});
  node["layer"] = layer;
  node["children"] = std::move(children);
  return node;
}

Json Border(const Ground& ground, float margin) {
  constexpr float kThick = 6, kHigh = 120;
  const float size = ground.size, middle = size / 2, out = margin - kThick / 2;
  return {Wall("West", {out, 30, middle}, {kThick, kHigh, size}),
          Wall("East", {size - out, 30, middle}, {kThick, kHigh, size}),
          Wall("South", {middle, 30, out}, {size, kHigh, kThick}),
          Wall("North", {middle, 30, size - out}, {size, kHigh, kThick})};
}

Json DeepWater(const Ground& ground) {
  constexpr float kStep = 6, kBottom = 4, kTop = 1.2f;  // metres below and above the water
  Json boxes = Json::array();
  for (const River& river : ground.Rivers())
    for (float along = 0; along < river.path.Length(); along += kStep) {
      const Vec2 at = river.path.At(along), way = river.path.Direction(along);
      if (!ground.Inside(at) || ground.Height(at) > ground.water - 1) continue;
      boxes.push_back(Wall("DeepWater", {at.x, ground.water + (kTop - kBottom) / 2, at.y},
                           {river.width * 0.8f, kTop + kBottom, kStep * 1.3f}, std::atan2(way.x, way.y) * 57.29578f));
    }
  return boxes;
}

}  // namespace

void AddRules(Map& map) {
  Json spawns = Json::array();
  for (const modelling::SourceLine& line : map.things) {
    if (line.kind == "border") {
      map.nodes.push_back(Group("Border", kBorder, Border(map.ground, line.Number("margin", 14))));
    } else if (line.kind == "spawn") {
      if (line.words.size() != 1) line.Fail("a spawn point has a name");
      Json node = Node(line.words[0], map.ground.Point(line.Pair("at", {})));
      node["components"]["SpawnPoint"] = {{"SpawnPointName", line.words[0]}, {"SpawnRange", line.Number("range", 10)}};
      spawns.push_back(std::move(node));
    } else {
      continue;
    }
    line.CheckAllRead();
  }
  map.nodes.push_back(Group("DeepWater", kNoGo, DeepWater(map.ground)));
  map.nodes.push_back(Group("SpawnPoints", 0, std::move(spawns)));
}

}  // namespace mapgen
