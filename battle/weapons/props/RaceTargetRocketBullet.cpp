#include "battle/weapons/props/RaceTargetRocketBullet.h"

#include "battle/vehicle/VehicleBase.h"

std::uint32_t RaceTargetRocketBullet::GetBulletTargetLayer() const {
  const bool others = BulletOwer() && !BulletOwer()->IsLocalVehicle();  // the player's own vehicle stops only theirs
  const std::uint32_t layers =
      VehicleWeapon::DefaultBulletTargetLayer() | (others ? engine::Layers(GameActor::LAYER_ACTOR_LOCAL) : 0);
  return layers & ~engine::Layers(GameActor::LAYER_BOX);
}
