#pragma once

#include "engine/physics/shape.h"

#include <cstdint>
#include <span>

namespace engine::physics {

// A convex body with flat faces, as lists that refer to each other by index.
struct Polytope {
  struct Face {
    Vec3 normal;       // outwards, of length 1
    float height = 0;  // normal · p on the face
  };
  struct Edge {
    std::uint16_t from, to;     // points
    std::uint16_t left, right;  // the faces that meet in it
  };
  using Corners = std::array<std::uint16_t, 3>;

  std::span<const Vec3> points;
  std::span<const Face> faces;
  std::span<const Edge> edges;
  std::span<const Corners> triangles;  // the surface
};

// The shortest way to move `block` out of the body. With a `front`, only directions that don't lead against it.
std::optional<Push> PushOut(const Polytope& body, const Block& block, Vec3 front = {});

bool Touches(const Polytope& body, const Sphere& sphere);

}  // namespace engine::physics
