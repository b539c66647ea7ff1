/*
 * Passes small height differences at once and larger ones only if no bridge is in the way.
 */
#include "battle/weapons/DamageHeight.h"

#include "engine/physics/query.h"
#include "scene/GameActor.h"

#include <cmath>

bool BridgeBetween(engine::Vec3 HitPos, engine::Vec3 TargetPos) {
  return engine::Linecast(HitPos + engine::Vec3{0, 0.5f, 0}, TargetPos, engine::Layers(GameActor::LAYER_BRIDGE));
}

bool IsInDamageHeight(engine::Vec3 HitPos, engine::Vec3 TargetPos, float height) {
  const float apart = std::abs(HitPos.y - TargetPos.y);
  // With a height of 6, 2 apart passes without a cast, 4 needs a bridge-free line, and 6 fails.
  return apart < height && (apart <= height / 3 || !BridgeBetween(HitPos, TargetPos));
}
