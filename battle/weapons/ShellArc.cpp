#include "battle/weapons/ShellArc.h"

#include "core/util/Geometry.h"

#include <algorithm>
#include <cmath>

using engine::Vec3;

namespace {

// Control point of the arc: halfway, at the height of the gun's line.
Vec3 GetBezierMiddlePos(Vec3 from, Vec3 to, Vec3 way) {
  constexpr float kSteepest = 0.1f;  // cosine; while the gun still turns, the arc could be far too high
  const Vec3 middle = (from + to) * 0.5f;
  const float half = GameUtil::DistanceWithoutY(middle, from),
              c = std::clamp(Dot(Normalize(to - from), way), kSteepest, 1.f);
  return middle + engine::kUp * (half * std::sqrt(1 / (c * c) - 1));
}

}  // namespace

Vec3 GetBezierPosition(Vec3 FirePos, Vec3 TargetPos, Vec3 FireYawDirection, float t) {
  t = engine::Clamp01(t);
  const Vec3 middle = GetBezierMiddlePos(FirePos, TargetPos, FireYawDirection);
  return FirePos * ((1 - t) * (1 - t)) + middle * (2 * t * (1 - t)) + TargetPos * (t * t);
}
