#pragma once

#include "engine/assets/asset.h"
#include "tools/modelling/source.h"

#include <memory>
#include <span>
#include <vector>

// The light of a room's lamps, baked into the vertex colours of its surfaces.
namespace roomgen {

struct Lamp {
  engine::Vec3 at;
  engine::Color color;  // light on a surface 1 m below the lamp
  float size = 0.2f;    // radius in metres; larger lamps have softer shadows
  engine::Vec3 to;      // the point at which the lamp is directed
  float cone = 180;     // degrees from that direction to the edge of its light
  bool key = false;     // objects in the room cast shadows from this lamp

  static Lamp Read(const modelling::SourceLine& line);
};

struct Surface {
  std::shared_ptr<engine::Mesh> mesh;
  float grain;  // metres between vertices, which each have their own light
  bool shades;  // whether it casts shadows
};

// Divides large faces, and computes their direct and indirect light. Luminous surfaces have alpha 0 and keep their
// colour. The resulting colours contain the square root of a quarter of the light, and in alpha the key lamp's share of
// it.
void Light(std::span<const Surface> parts, const std::vector<Lamp>& lamps, engine::Color air);

}  // namespace roomgen
