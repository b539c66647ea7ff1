#pragma once

#include "engine/assets/asset.h"
#include "tools/modelling/source.h"

#include <memory>
#include <span>
#include <vector>

// The light of a room's lamps, worked out once and kept in the colours of its surfaces.
namespace roomgen {

struct Lamp {
  engine::Vec3 at;
  engine::Color color;  // of a surface 1 m below it
  float size = 0.2f;    // radius, metres: the larger, the softer its shadows
  engine::Vec3 to;      // where its shade lets it shine
  float cone = 180;     // degrees to each side of that
  bool key = false;     // objects in the room cast their shadow by this one

  static Lamp Read(const modelling::SourceLine& line);
};

struct Surface {
  std::shared_ptr<engine::Mesh> mesh;
  float grain;  // metres between points that have a light of their own
  bool shades;  // others
};

// Cuts large faces, lights them, and lets them light each other. What shines by itself has alpha 0 and keeps its
// colour. The colours hold the square root of a quarter of the light, and their alpha the share of it that comes from
// the key lamp.
void Light(std::span<const Surface> parts, const std::vector<Lamp>& lamps, engine::Color air);

}  // namespace roomgen
