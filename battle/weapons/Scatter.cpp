/*
 * Picks a random point on an upright disc around the target.
 */
#include "battle/weapons/Scatter.h"

#include "core/util/EffectRandom.h"
#include "core/util/Geometry.h"

#include <cmath>

engine::Vec3 Scatter(engine::Vec3 from, engine::Vec3 at, float radius) {
  // The root keeps the spread even: a draw of 0.25 gives half the radius, which encloses a quarter
  // of the area.
  radius *= std::sqrt(EffectRandom::Between(0, 1));
  const float angle = EffectRandom::Between(0, 360);
  const engine::Vec3 side = Normalize(Cross(engine::kUp, GameUtil::Get2DDir(at - from)));
  return at + side * (radius * trig::CosDegrees(angle)) + engine::kUp * (radius * trig::SinDegrees(angle));
}
