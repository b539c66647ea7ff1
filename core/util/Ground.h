#pragma once

#include "core/util/Geometry.h"
#include "engine/render/line.h"

#include <span>
#include <vector>

// The ground under a place, and lines that follow it: ranges of skills, borders, routes.
namespace GameUtil {

// The height of the ground there; without any ground that of the place itself. `onBunkers`: bridges and bunkers count
// too.
float GetTerrainHeight(Vec3 pos, bool onBunkers);
inline Vec3 GetTerrainPos(Vec3 pos, float offset, bool onBunkers) {
  return {pos.x, GetTerrainHeight(pos, onBunkers) + offset, pos.z};
}

// Outlines begin at the heading of `dir` less 90 degrees and end where they began; `offset` is their height above the
// ground. They reuse the line's points. A circle takes as many as the line has, the others `segments` and one more.
void CircleRadius(engine::LineRenderer& line, Vec3 pos, Vec3 dir, float radius, float offset);
void EllipseRadius(engine::LineRenderer& line, Vec3 pos, Vec3 dir, float radiusX, float radiusY, int segments,
                   const engine::Mat4& toWorld, float offset);
// A rectangle of twice these sizes around the origin of `toWorld`, with a point at each corner and between two.
void BoxRadius(engine::LineRenderer& line, float halfX, float halfZ, const engine::Mat4& toWorld, float offset);

// ---- Nothing in the game calls what follows.
// `count` places between start and end, evenly spaced and a little above the ground.
std::vector<Vec3> GetBetweenPoint(Vec3 start, Vec3 end, float count);
// For a line that moves with the object at `worldPos`: its points are local.
void LocalEllipseRadius(engine::LineRenderer& line, const engine::Mat4& toWorld, Vec3 worldPos, Vec3 dir, float radiusX,
                        float radiusY, int segments, float offset);
// Moves the line's first points; it keeps their number.
void CustomLines(engine::LineRenderer& line, std::span<const Vec3> points);

}  // namespace GameUtil
