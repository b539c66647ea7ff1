/*
 * Finds tree colliders in a sphere and reports each one to the shooter, along with the shooter's
 * own position.
 */
#include "battle/weapons/FellTrees.h"

#include "battle/vehicle/VehicleBase.h"
#include "engine/physics/query.h"

#include <array>

void FellTrees(VehicleBase& shooter, engine::Vec3 at, float radius) {
  constexpr auto kTrees = engine::Layers(GameActor::LAYER_FALL_DOWN_TREE, GameActor::LAYER_FALL_DOWN_TREE_GRASS);
  std::array<Ref<engine::Collider>, 5> trees;  // at most this many fall at once
  const std::size_t count = engine::OverlapSphere(at, radius, kTrees, trees);
  // Only the first `count` slots were filled by the query.
  for (std::size_t i = 0; i < count; ++i) shooter.OnBulletHitDestoryer(&trees[i]->Node(), shooter.GetPosition());
}
