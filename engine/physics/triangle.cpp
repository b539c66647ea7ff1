#include "engine/physics/triangle.h"

#include "engine/physics/polytope.h"

#include <limits>

namespace engine::physics {
namespace {

Vec3 ClosestOnSegment(Vec3 a, Vec3 b, Vec3 p) {
  const Vec3 along = b - a;
  const float length = LengthSquared(along);
  return length > 0 ? a + along * Clamp01(Dot(p - a, along) / length) : a;
}

float SegmentsApart(Vec3 a, Vec3 b, Vec3 c, Vec3 d) {  // squared
  // Starts with the closest points of the infinite lines, then projects once onto each segment.
  const Vec3 u = b - a, v = d - c, w = a - c;
  const float uu = Dot(u, u), uv = Dot(u, v), vv = Dot(v, v), area = uu * vv - uv * uv;
  const float s = area > 1e-6f * uu * vv ? Clamp01((uv * Dot(v, w) - vv * Dot(u, w)) / area) : 0;
  const Vec3 onSecond = ClosestOnSegment(c, d, a + u * s);
  return LengthSquared(ClosestOnSegment(a, b, onSecond) - onSecond);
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

bool Touches(const Triangle& t, const Capsule& capsule) {
  const float reach = capsule.radius * capsule.radius;
  const Vec3 across = t.Across();
  const float area = Dot(across, across), a = Dot(capsule.a - t.a, across), b = Dot(capsule.b - t.a, across);
  // An end of the capsule is near the face, or its axis passes through the face.
  if (a * a <= reach * area && Over(t, across, capsule.a)) return true;
  if (b * b <= reach * area && Over(t, across, capsule.b)) return true;
  if (a * b < 0 && Over(t, across, capsule.a + (capsule.b - capsule.a) * (a / (a - b)))) return true;
  return SegmentsApart(capsule.a, capsule.b, t.a, t.b) <= reach ||
         SegmentsApart(capsule.a, capsule.b, t.b, t.c) <= reach ||
         SegmentsApart(capsule.a, capsule.b, t.c, t.a) <= reach;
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
