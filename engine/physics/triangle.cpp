#include "engine/physics/triangle.h"

#include "engine/physics/polytope.h"

#include <limits>

namespace engine::physics {
namespace {

float DistanceSquared(Vec3 p, Vec3 a, Vec3 b) {  // of a point to a segment
  const Vec3 along = b - a;
  const float length = LengthSquared(along);
  return LengthSquared(p - (length > 0 ? a + along * Clamp01(Dot(p - a, along) / length) : a));
}

// Whether the point, projected onto the plane of the triangle, is inside the triangle.
bool Over(const Triangle& t, Vec3 across, Vec3 p) {
  return Dot(Cross(t.b - t.a, p - t.a), across) >= 0 && Dot(Cross(t.c - t.b, p - t.b), across) >= 0 &&
         Dot(Cross(t.a - t.c, p - t.c), across) >= 0;
}

}  // namespace

Bounds Triangle::Box() const { return {Min(a, Min(b, c)), Max(a, Max(b, c))}; }

float Cast(const Triangle& t, const Ray& ray) {
  constexpr float kMiss = std::numeric_limits<float>::infinity();
  constexpr float kSeam = -1e-5f;  // neighbouring triangles overlap a little, so that no ray passes between them
  const Vec3 ab = t.b - t.a, ac = t.c - t.a, across = Cross(ab, ac), from = ray.origin - t.a;
  const float facing = -Dot(ray.direction, across), height = Dot(from, across);
  if (!(facing > 0) || !(height >= 0)) return kMiss;
  const Vec3 turn = Cross(from, ray.direction);
  const float u = Dot(ac, turn) / facing, v = -Dot(ab, turn) / facing;
  return u >= kSeam && v >= kSeam && u + v <= 1 - kSeam ? height / facing : kMiss;
}

bool Touches(const Triangle& t, const Sphere& sphere) {
  const Vec3 center = sphere.center, across = t.Across();
  const float reach = sphere.radius * sphere.radius, height = Dot(center - t.a, across);
  if (height * height <= reach * LengthSquared(across) && Over(t, across, center)) return true;
  return DistanceSquared(center, t.a, t.b) <= reach || DistanceSquared(center, t.b, t.c) <= reach ||
         DistanceSquared(center, t.c, t.a) <= reach;
}

std::optional<Push> PushOut(const Triangle& t, const Block& block) {
  // The triangle as a prism without height: front, back and three sides.
  const Vec3 front = Unit(t.Across());
  const std::array points{t.a, t.b, t.c};
  std::array<Polytope::Face, 5> faces{{{front, Dot(front, t.a)}, {-front, -Dot(front, t.a)}}};
  std::array<Polytope::Edge, 6> edges;
  for (std::uint16_t i = 0; i < 3; ++i) {
    const std::uint16_t next = (i + 1) % 3, side = i + 2;
    const Vec3 outwards = Unit(Cross(points[next] - points[i], front));
    faces[side] = {outwards, Dot(outwards, points[i])};
    edges[2 * i] = {i, next, 0, side};
    edges[2 * i + 1] = {i, next, side, 1};
  }
  return PushOut(Polytope{points, faces, edges, {}}, block, front);
}

}  // namespace engine::physics
