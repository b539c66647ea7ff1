#pragma once

#include "engine/physics/shape.h"

namespace engine::physics {

// Clockwise seen from the front.
struct Triangle {
  Vec3 a, b, c;
  Vec3 Across() const { return Cross(b - a, c - a); }  // points to the front; twice the area long
  Bounds Box() const;
};

// Where a ray meets the front; infinity if it doesn't. The ray's direction may have any length.
float Cast(const Triangle& triangle, const Ray& ray);

bool Touches(const Triangle& triangle, const Sphere& sphere);

// The shortest way to move `block` off the triangle, to its front or sideways.
std::optional<Push> PushOut(const Triangle& triangle, const Block& block);

}  // namespace engine::physics
