#pragma once

#include "engine/physics/triangle.h"

#include <vector>

namespace engine::physics {

// A shape made of triangles that have a front but no inside: meshes and terrain.
class Surface : public Shape {
public:
  bool Touches(const Sphere& sphere) const override;
  // Out of the triangle in which the block is stuck deepest. Those that show it their back don't count, as long as it
  // touches a front as well.
  std::optional<Push> PushOut(const Block& block) const override;

protected:
  // Adds the triangles that may reach into `area`.
  virtual void Collect(const Bounds& area, std::vector<Triangle>& found) const = 0;
};

}  // namespace engine::physics
