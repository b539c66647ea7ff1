#include "battle/weapons/props/RaceTargetRocketBullet.h"

#include "battle/vehicle/VehicleBase.h"

std::uint32_t RaceTargetRocketBullet::GetBulletTargetLayer() const {
  // the player's vehicle is only hit by the rockets of others
  const bool others = BulletOwer() && !BulletOwer()->IsLocalVehicle();
  const std::uint32_t layers =
      VehicleWeapon::DefaultBulletTargetLayer() | (others ? engine::Layers(GameActor::LAYER_ACTOR_LOCAL) : 0);
  return layers & ~engine::Layers(GameActor::LAYER_BOX);
}
