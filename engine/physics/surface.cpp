/*
 * Answers sphere and block queries for triangle shapes: it collects the triangles near the
 * volume's bounds, then tests each one exactly.
 */
#include "engine/physics/surface.h"

#include <algorithm>

namespace engine::physics {

bool Surface::Touches(const Sphere& sphere) const {
  std::vector<Triangle> near;
  Collect(sphere.Box(), near);
  return std::ranges::any_of(near, [&](const Triangle& triangle) { return physics::Touches(triangle, sphere); });
}

std::optional<Push> Surface::PushOut(const Block& block) const {
  std::vector<Triangle> near;
  Collect(block.Box(), near);
  std::optional<Push> fromFront, fromBack;
  for (const Triangle& triangle : near) {
    const std::optional<Push> push = physics::PushOut(triangle, block);
    if (!push) continue;
    // The sign tells on which side of the triangle's plane the block's middle lies; a middle
    // exactly in the plane counts as in front.
    if (Dot(triangle.Across(), block.frame.origin - triangle.a) >= 0) {
      if (!fromFront || push->depth > fromFront->depth) fromFront = push;
    } else if (!fromBack || push->depth < fromBack->depth) {
      fromBack = push;
    }
  }
  return fromFront ? fromFront : fromBack;
}

}  // namespace engine::physics
