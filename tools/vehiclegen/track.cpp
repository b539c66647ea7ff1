/*
 * Builds the mesh of a track as a belt around its wheels. Belt puts points around each circle and
 * takes their convex hull as the outer outline, Torn can replace its front with a piece lying on
 * the ground, and AddBelt turns the outline into four faces per piece. Outlines are lists of (z,
 * y) that run counter-clockwise, and AddBelt relies on that direction to find the inner side.
 */
#include "tools/vehiclegen/track.h"

#include "engine/math/trig.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace vehiclegen {
namespace {

using engine::Vec2;
using engine::Vec3;

// The convex hull of the points: counter-clockwise with z to the right and y up.
std::vector<Vec2> Hull(std::vector<Vec2> points) {
  std::ranges::sort(points, {}, [](Vec2 p) { return std::pair(p.x, p.y); });
  std::vector<Vec2> hull;
  // The first pass builds the lower half from left to right, the second the upper half from the
  // reversed points. start keeps the second from removing points of the first.
  for (int half = 0; half < 2; ++half) {
    const std::size_t start = hull.size();
    for (const Vec2 p : points) {
      const auto turnsRight = [&] {
        const Vec2 a = hull[hull.size() - 2], b = hull.back();
        // The limit slightly above 0 also drops points on a straight line and repeated ones, which
        // would give AddBelt pieces without length.
        return (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x) <= 1e-5f;
      };
      while (hull.size() >= start + 2 && turnsRight()) hull.pop_back();
      hull.push_back(p);
    }
    hull.pop_back();  // also the first point of the other half
    std::ranges::reverse(points);
  }
  return hull;
}

std::vector<Vec2> Belt(const std::vector<Vec3>& circles, float grow, int sides) {
  std::vector<Vec2> points;
  for (const Vec3 circle : circles)
    for (int i = 0; i < sides; ++i) {
      const float angle = float(i) * 2 * std::numbers::pi_v<float> / float(sides);
      points.push_back(
          {circle.x + trig::Sin(angle) * (circle.z + grow), circle.y - trig::Cos(angle) * (circle.z + grow)});
    }
  return Hull(std::move(points));
}

// A track that is torn at the front: the part above the front wheel has fallen to the ground before it.
std::vector<Vec2> Torn(std::vector<Vec2> belt, float thick) {
  std::ranges::rotate(belt, std::ranges::max_element(belt, {}, [](Vec2 p) { return p.x + p.y; }));
  const auto highest = belt.begin(), lowest = std::ranges::max_element(belt, {}, [](Vec2 p) { return p.x - 8 * p.y; });
  // The outline runs backwards along the fallen piece, so its outer side is up; adding thick puts
  // its inner side on the ground.
  const float front = highest->x, ground = lowest->y + thick;
  std::vector<Vec2> open{{front + 1.3f, ground},
                         {front + 0.75f, ground + 0.05f},
                         {front + 0.4f, ground + 0.02f},
                         {front + 0.22f, ground + 0.16f},
                         {front + 0.1f, engine::Lerp(ground, highest->y, 0.6f)}};
  // Keeps the belt from its upper front corner over the top and the rear to the lowest front
  // point. What rises from there is left out.
  open.insert(open.end(), highest, lowest + 1);
  return open;
}

// Adds a belt with this outer outline, which runs counter-clockwise.
void AddBelt(modelling::Solid& solid, const std::vector<Vec2>& outer, bool closed, float width, float thick,
             engine::Color color) {
  const std::size_t count = outer.size(), pieces = closed ? count : count - 1;
  const auto at = [closed](const std::vector<Vec2>& line, std::size_t i) {
    return line[closed ? i % line.size() : std::min(i, line.size() - 1)];
  };
  std::vector<Vec2> inner;
  float length = 0;
  for (std::size_t i = 0; i < count; ++i) {
    const Vec2 before = i > 0 ? outer[i - 1] : closed ? outer.back() : outer[0], after = at(outer, i + 1);
    // Left of the direction of travel is inwards, because the outline runs counter-clockwise.
    const Vec2 along = after - before, inwards = Vec2{-along.y, along.x} * (1 / Length(along));
    inner.push_back(outer[i] + inwards * thick);
    if (i < pieces) length += Length(after - outer[i]);
  }
  // Only complete links, so that the belt's ends meet.
  const float link = kTrackTile / kLinksInTile, whole = std::round(length / link) * link / length / kTrackTile;
  const float half = width * 0.5f;
  float v = 0;
  for (std::size_t i = 0; i < pieces; ++i) {
    const Vec2 a = outer[i], b = at(outer, i + 1), c = inner[i], d = at(inner, i + 1);
    // whole is the growth of v per metre. A belt of 9.3 m has 59.5 links of 0.156 m; rounded to
    // 60, v ends at 60 / 64 = 0.9375.
    const float next = v + Length(b - a) * whole;
    const auto quad = [&](Vec3 low0, Vec3 low1, Vec3 high1, Vec3 high0, float u0, float u1) {
      const Vec3 corners[] = {low0, low1, high1, high0};
      const Vec2 uvs[] = {{u0, v}, {u0, next}, {u1, next}, {u1, v}};
      solid.AddFace(corners, {}, uvs, color);
    };
    const Vec3 aL{-half, a.y, a.x}, aR{half, a.y, a.x}, bL{-half, b.y, b.x}, bR{half, b.y, b.x};
    const Vec3 cL{-half, c.y, c.x}, cR{half, c.y, c.x}, dL{-half, d.y, d.x}, dR{half, d.y, d.x};
    // The ranges of u match Track in textures.cpp: below 0.5 are the pads, above it the running
    // side.
    quad(aR, bR, bL, aL, 0.02f, 0.48f);  // outside
    quad(cL, dL, dR, cR, 0.52f, 0.90f);  // inside
    quad(cR, dR, bR, aR, 0.92f, 0.98f);
    quad(aL, bL, dL, cL, 0.92f, 0.98f);
    v = next;
  }
}

}  // namespace

void AddTrack(modelling::Solid& solid, const std::vector<Vec3>& circles, float width, float thick, int sides,
              engine::Color color, bool torn) {
  const std::vector<Vec2> belt = Belt(circles, thick, sides);
  AddBelt(solid, torn ? Torn(belt, thick) : belt, !torn, width, thick, color);
}

}  // namespace vehiclegen
