#pragma once

#include "engine/math/types.h"

#include <array>

namespace engine {

// What a camera can see: inside of left, right, bottom, top, near and far.
struct Frustum {
  std::array<Plane, 6> planes;

  Frustum() = default;
  explicit Frustum(const Mat4& worldToClip) {
    for (int i = 0; i < 6; ++i) {
      const int row = i / 2;
      const float sign = i % 2 ? -1.0f : 1.0f;
      const auto part = [&](int column) { return worldToClip(3, column) + sign * worldToClip(row, column); };
      const Vec3 normal{part(0), part(1), part(2)};
      const float length = Length(normal);
      planes[std::size_t(i)] = length > 0 ? Plane{normal / length, part(3) / length} : Plane{};
    }
  }

  // False for boxes that are completely behind one of the planes.
  bool Sees(const Bounds& box) const {
    const Vec3 center = box.Center(), half = box.Extents();
    for (const Plane& plane : planes) {
      const Vec3 n = plane.normal;
      const float reach = std::fabs(n.x) * half.x + std::fabs(n.y) * half.y + std::fabs(n.z) * half.z;
      if (plane.Side(center) < -reach) return false;
    }
    return true;
  }
};

}  // namespace engine
