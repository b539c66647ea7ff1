/*
 * Finds ground heights and lays line points on them. Outline goes once around a centre and hands
 * each direction to a callback, which scales it to a circle or an ellipse and sets the height. The
 * heights come from GetTerrainHeight, which asks Services first and casts a ray only if that has
 * no answer.
 */
#include "core/util/Ground.h"

#include "core/Services.h"
#include "engine/physics/query.h"

#include <algorithm>

namespace GameUtil {
namespace {

constexpr engine::LayerMask kTerrainLayer = engine::Layers(15);

// Fills the line with `place(direction)` for directions all around.
template <class F> void Outline(engine::LineRenderer& line, Vec3 dir, std::size_t count, F&& place) {
  line.points.resize(count);
  const float begin = Angle(engine::kForward, Get2DDir(dir), engine::kUp, true);
  // The last point falls on the first and closes the outline, so 5 points stand 90 degrees apart.
  // The minimum of 2 keeps the divisor from becoming 0.
  const float step = 360 / float(std::max<std::size_t>(count, 2) - 1);
  for (std::size_t k = 0; k < count; ++k) {
    const float angle = float(k) * step - begin;
    line.points[k] = place(Vec3{trig::CosDegrees(angle), 0, trig::SinDegrees(angle)});
  }
}

// Negative segments give 0 points instead of wrapping around to a huge unsigned size.
std::size_t Points(int segments) { return std::size_t(std::max(segments, -1) + 1); }

}  // namespace

float GetTerrainHeight(Vec3 pos, bool onBunkers) {
  if (const auto height = Services::Ins().GroundHeight(pos, onBunkers, true)) return *height;
  engine::RayHit hit;
  // The ray starts 150 above the place, so ground that lies higher than `pos` is found as well.
  if (engine::Raycast(pos + engine::kUp * 150, -engine::kUp, 1000, kTerrainLayer, &hit)) return hit.point.y + 0.1f;
  return pos.y;
}

std::vector<Vec3> GetBetweenPoint(Vec3 start, Vec3 end, float count) {
  std::vector<Vec3> points;
  for (int k = 1; float(k) <= count; ++k) {
    // Dividing by count + 1 keeps the points off both ends: a count of 3 gives shares of 0.25, 0.5
    // and 0.75.
    Vec3 point = start + (end - start) * (float(k) / (count + 1));
    if (const auto height = Services::Ins().GroundHeight(point, false, true)) point.y = *height + 0.2f;
    points.push_back(point);
  }
  return points;
}

void CircleRadius(engine::LineRenderer& line, Vec3 pos, Vec3 dir, float radius, float offset) {
  Outline(line, dir, line.points.size(), [&](Vec3 way) { return GetTerrainPos(pos + way * radius, offset, false); });
}

void EllipseRadius(engine::LineRenderer& line, Vec3 pos, Vec3 dir, float radiusX, float radiusY, int segments,
                   const engine::Mat4& toWorld, float offset) {
  Outline(line, dir, Points(segments), [&](Vec3 way) {
    return GetTerrainPos(TransformPoint(toWorld, pos + Vec3{way.x * radiusX, 0, way.z * radiusY}), offset, false);
  });
}

void LocalEllipseRadius(engine::LineRenderer& line, const engine::Mat4& toWorld, Vec3 worldPos, Vec3 dir, float radiusX,
                        float radiusY, int segments, float offset) {
  Outline(line, dir, Points(segments), [&](Vec3 way) {
    const Vec3 local{way.x * radiusX, 0, way.z * radiusY};
    // The ground must be looked up at the world position, but the point stays local: ground at 12,
    // worldPos.y at 10 and an offset of 0.5 give 2.5.
    return Vec3{local.x, GetTerrainHeight(TransformPoint(toWorld, local), false) - worldPos.y + offset, local.z};
  });
}

void BoxRadius(engine::LineRenderer& line, float halfX, float halfZ, const engine::Mat4& toWorld, float offset) {
  // The first corner is repeated at the end to close the outline. The points are local until the
  // loop below moves them into the world.
  line.points = {{-halfX, 0, halfZ}, {-halfX, 0, 0},    {-halfX, 0, -halfZ}, {0, 0, -halfZ},    {halfX, 0, -halfZ},
                 {halfX, 0, 0},      {halfX, 0, halfZ}, {0, 0, halfZ},       {-halfX, 0, halfZ}};
  for (Vec3& point : line.points) point = GetTerrainPos(TransformPoint(toWorld, point), offset, false);
}

void CustomLines(engine::LineRenderer& line, std::span<const Vec3> points) {
  std::copy_n(points.begin(), std::min(points.size(), line.points.size()), line.points.begin());
}

}  // namespace GameUtil
