/*
 * Converts boxes between frames and measures how far they extend, working from a middle and half
 * sizes instead of eight corners.
 */
#include "engine/physics/shape.h"

namespace engine::physics {

Bounds Frame::Out(const Bounds& box) const {
  const Vec3 center = Out(box.Center()), half = box.Extents();
  Vec3 reach;
  // Absolute values let each half size add its full share whichever way its axis points, so no
  // corner sticks out.
  for (int i = 0; i < 3; ++i)
    reach[i] = std::fabs(axes[0][i]) * half.x + std::fabs(axes[1][i]) * half.y + std::fabs(axes[2][i]) * half.z;
  return {center - reach, center + reach};
}

Block Block::In(const Frame& other) const {
  Block block{{}, half};
  block.frame.origin = other.In(frame.origin);
  for (std::size_t i = 0; i < 3; ++i) block.frame.axes[i] = other.TurnIn(frame.axes[i]);
  return block;
}

float Block::Reach(Vec3 direction) const {
  return half.x * std::fabs(Dot(frame.axes[0], direction)) + half.y * std::fabs(Dot(frame.axes[1], direction)) +
         half.z * std::fabs(Dot(frame.axes[2], direction));
}

}  // namespace engine::physics
