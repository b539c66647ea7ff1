#pragma once

#include "engine/terrain.h"
#include "tools/modelling/source.h"

#include <optional>
#include <vector>

namespace mapgen {

using engine::Vec2;
using engine::Vec3;

// A line over the map, in metres from the south-west corner: x east, y north.
class Path {
public:
  Path() = default;
  explicit Path(const std::vector<Vec3>& points);
  struct Nearest {
    float distance = 1e9f;  // from the line
    float along = 0;        // metres from its start
  };
  Nearest To(Vec2 place) const;
  Vec2 At(float along) const;
  Vec2 Direction(float along) const;
  float Length() const { return lengths_.empty() ? 0 : lengths_.back(); }

private:
  std::vector<Vec2> points_;
  std::vector<float> lengths_;  // distance from the start to each point
};

struct Hill {
  Vec2 at;
  float radius, height, steep;  // steep: 0 a gentle slope … 1 a flat top with steep sides
};
struct Level {
  Vec2 at;
  float radius, height, soft;  // soft: width of the transition to the ground around it, in metres
};
struct River {
  Path path;
  float width, deep, valley;
};
struct Ford {
  Vec2 at;
  float radius;
};
struct Road {
  Path path;
  float width;
  std::vector<float> heights;  // every kStep metres
  static constexpr float kStep = 4;
};
struct Field {
  Vec2 at, half;
  float turn;
  float Inwards(Vec2 place) const;  // metres to the nearest edge; negative outside
};
struct Lake {
  Vec2 at, half;
  float turn;
};

// The shape of the land, on the map and around it.
//
//   ground side=400 height=11 rough=3 size=60   # metres of the map's edge; swells of so many metres
//   rim width=60 height=30                 # the land rises towards the map's edges, and beyond them
//   hill at=300,320 radius=60 height=16 steep=0.3
//   river width=14 deep=2.5 valley=40 points= …
//   ford at=110,300 radius=14              # there a river is shallow
//   level at=200,300 radius=40 height=12 soft=20
//   road width=5 points= …
//   field at=260,205 size=60,36 turn=10    # corn
//   paving at=200,200 size=90,80 turn=0
//   lake at=220,220 size=220,150 turn=14   # frozen: vehicles drive on it
class Ground {
public:
  float size = 400, water = 8, full = 120;  // `full`: the maximum height that the terrain can store
  void Read(const modelling::SourceLine& line);
  static bool Knows(const modelling::SourceLine& line);
  void Build();  // after reading all lines

  float Height(Vec2 at) const;  // on the map, the height of the game's terrain
  Vec3 Point(Vec2 at) const { return {at.x, Height(at), at.y}; }
  Vec3 Normal(Vec2 at) const;
  bool Inside(Vec2 at, float margin = 0) const;
  float ToRoad(Vec2 at) const;   // metres from the nearest road's edge; negative on it
  Vec2 RoadWay(Vec2 at) const;   // direction of the nearest road, of length 1
  float ToRiver(Vec2 at) const;  // metres from the nearest river bed; negative in it
  float InField(Vec2 at) const;  // 1 in a field, 0 outside
  float OnPaving(Vec2 at) const;
  float ToLake(Vec2 at) const;  // metres from the shore; negative on the lake
  // The data of the game's terrain. At its edge, it is straight between points of kEdgeStep metres, so that the land
  // around it can join seamlessly.
  const engine::TerrainData& Data() const { return data_; }
  static constexpr float kEdgeStep = 8;
  const std::vector<River>& Rivers() const { return rivers_; }

private:
  float Swells(Vec2 at, float width, float offset, int octaves, unsigned seed) const;
  float Land(Vec2 at) const;   // without roads and river beds
  float Shape(Vec2 at) const;  // with roads and river beds
  float Joined(Vec2 at) const;
  float base_ = 11, rough_ = 3, roughSize_ = 60, rimWidth_ = 60, rimHeight_ = 30;
  std::vector<Hill> hills_;
  std::vector<River> rivers_;
  std::vector<Ford> fords_;
  std::vector<Level> levels_;
  std::vector<Road> roads_;
  std::vector<Field> fields_, pavings_;
  std::vector<Lake> lakes_;
  std::optional<modelling::Twin> twin_;  // if both sides of the map are the same
  engine::TerrainData data_;
};

}  // namespace mapgen
