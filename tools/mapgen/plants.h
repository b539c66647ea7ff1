#pragma once

#include "tools/mapgen/map.h"

#include <memory>
#include <span>
#include <string_view>

namespace mapgen {

// What grows and lies around, made by rules. Each kind has a few shapes, so that a wood isn't one tree many times.
struct PlantKind {
  std::string_view name;
  int shapes;
  float width;  // of the trunk, for vehicles that run against it; 0: they drive through
  float room;   // metres to the next one
  bool falls;   // when it is hit; stones don't
  bool winter;  // it is seen under snow, too
  void (*grow)(modelling::Solid& solid, unsigned seed, int level);  // level 0 near, 1 far
  const char* material = "Maps/Plants/Leaves";
};
std::span<const PlantKind> PlantKinds();
const PlantKind* FindPlant(std::string_view name);
std::string PlantPath(const PlantKind& kind, int shape, bool snow = false);  // of its template

constexpr Vec2 kSnowOnPlants{0.15f, 0.8f};  // from `Snow`

constexpr float kPoleTop = 7;  // metres
void GrowPole(modelling::Solid& solid, unsigned seed, int level);
void WriteWires(const modelling::Output& out);
void WritePlants(const modelling::Output& out);

}  // namespace mapgen
