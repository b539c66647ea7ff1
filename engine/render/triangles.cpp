/*
 * Appends quads and ribbons to the frame's shared vertex and index lists. Each function notes the
 * vertex count before it adds its own and offsets its indices by that.
 */
#include "engine/render/triangles.h"

namespace engine {

void AddQuad(FrameList& frame, const std::array<Vec3, 4>& corners, std::uint32_t color) {
  constexpr std::array<Vec2, 4> kUv{Vec2{0, 0}, Vec2{0, 1}, Vec2{1, 1}, Vec2{1, 0}};
  const auto first = std::uint32_t(frame.vertices.size());
  for (std::size_t i = 0; i < 4; ++i) frame.vertices.push_back({corners[i], kUp, kUv[i], {}, color});
  for (const std::uint32_t i : {0, 1, 2, 0, 2, 3}) frame.indices.push_back(first + i);
}

void AddRibbon(FrameList& frame, std::span<const RibbonPoint> points, const View& view, const Vec3* facing) {
  float length = 0;
  for (std::size_t i = 1; i < points.size(); ++i) length += Distance(points[i - 1].position, points[i].position);
  // Covers empty lists, single points and points all in one place; the division by length below
  // relies on it.
  if (length <= 0) return;

  // The direction from a point to the next one at another position.
  const auto wayFrom = [points](std::size_t i) {
    for (std::size_t next = i + 1; next < points.size(); ++next)
      if (const Vec3 way = Normalize(points[next].position - points[i].position); way != Vec3{}) return way;
    return Vec3{};
  };
  const auto first = std::uint32_t(frame.vertices.size());
  Vec3 before;
  float along = 0;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const RibbonPoint& point = points[i];
    if (i > 0) along += Distance(points[i - 1].position, point.position);
    Vec3 after = wayFrom(i);
    // The last point has no next one and keeps the direction that led to it; the first, below, has
    // none before it and uses the one that leaves it.
    if (after == Vec3{}) after = before;
    if (before == Vec3{}) before = after;
    const Vec3 sight = facing ? *facing : SightTo(view, point.position);
    // On a turn straight back the two directions cancel out, so the new one alone gives the side.
    const Vec3 way = Normalize(before + after), side = Normalize(Cross(way == Vec3{} ? after : way, sight));
    // At a bend the corners must be farther out to keep the ribbon's width.
    const float bend = std::max(Dot(way, after), 0.5f);
    // For a right-angled bend the dot product is about 0.71, so a width of 2 puts the corners 1.41
    // from the point instead of 1. The lower limit of 0.5 stops sharp bends at twice the half
    // width.
    const Vec3 out = side * (point.width * 0.5f / bend);
    const std::uint32_t color = PackColor(point.color);
    frame.vertices.push_back({point.position - out, kUp, {along / length, 0}, {}, color});
    frame.vertices.push_back({point.position + out, kUp, {along / length, 1}, {}, color});
    before = after;
  }
  // Each point added two vertices, so segment i uses those from 2i to 2i + 3.
  for (std::uint32_t i = 0; i + 1 < points.size(); ++i)
    for (const std::uint32_t corner : {0, 2, 3, 0, 3, 1}) frame.indices.push_back(first + i * 2 + corner);
}

Bounds RibbonBounds(std::span<const RibbonPoint> points) {
  Bounds bounds;
  for (const RibbonPoint& point : points) {
    const Vec3 out = kOne * point.width;  // twice the half width, which a sharp bend may need
    bounds.Add({point.position - out, point.position + out});
  }
  return bounds;
}

}  // namespace engine
