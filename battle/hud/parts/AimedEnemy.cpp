/*
 * Finds the enemy that the player is aiming at, and measures how far the gun's line of fire is cut
 * short. Artillery searches around its aimed place, while other vehicles use the targets that they
 * already hold.
 */
#include "battle/hud/parts/AimedEnemy.h"

#include "battle/vehicle/Battlefield.h"
#include "battle/vehicle/VehicleLocalPlayer.h"
#include "battle/vehicle/aiming/VehicleCollimation.h"
#include "core/util/Geometry.h"
#include "scene/camera/CameraView.h"

#include <algorithm>

namespace {

// Artillery aims at places. Returns the enemy next to where its shells will land.
Ref<VehicleBase> EnemyAtAimedPlace(VehicleBase& artillery) {
  const Battlefield* arena = Battlefield::Now();
  if (!arena || !artillery.ActivedWeapon) return {};
  const engine::Vec3 place = artillery.GetAimedFireTargetPosition(false);
  // Both the limit and the best distance so far. With a radius of 12, enemies at 9 and then 5 are
  // taken in turn, and one at exactly 12 is not.
  float nearest = artillery.ActivedWeapon->WeaponDamageRadius;
  Ref<VehicleBase> found;
  for (VehicleBase* other : arena->GetVehicles()) {
    const float distance = GameUtil::DistanceWithoutY(other->GetPosition(), place);
    if (distance >= nearest || other->IsTeam(artillery) || other->IsDie() || other->GetVehicleView() != View_InView ||
        other->VehicleScenery::HideInGrassViewFlag)
      continue;
    nearest = distance;
    found = other;
  }
  return found;
}

}  // namespace

Ref<VehicleBase> AimedEnemy() {
  const Ref<VehicleBase> own = VehicleLocalPlayer::GetVehicle();
  if (!own || own->IsDie() || own->IsFreeView) return {};
  if (own->GetVehicleType() == EVehicleType::Vehicle_Artillery) return EnemyAtAimedPlace(*own);
  // Only the player's own vehicle locks on to somebody, and a helicopter only with aim assist.
  const bool locks = own->IsLocalVehicle() && !own->IsHelicopter();
  // Vehicles that don't lock fall back to the turret's target when the camera has none.
  return locks || own->GetCameraAimedTarget() ? own->GetCameraAimedTarget() : own->GetTurretFireAimedTarget();
}

float GunBlocked(VehicleBase& vehicle) {
  using enum EVehicleEquipmentType;
  const EVehicleEquipmentType weapon = vehicle.ActivedWeapon ? vehicle.ActivedWeapon->WeaponType : Equipment_None;
  if (weapon == Equipment_Missile || weapon == Equipment_CassetteArtillery || weapon == Equipment_Artillery) return 0;
  const VehicleCollimation& aim = vehicle.GetVehicleCollimation();
  const engine::Vec3 from = CameraView::Ins().CameraTargetPosition;
  const float whole = Distance(from, aim.GetFireHitTargetPosition()),
              free = Distance(from, aim.GetRealFireTargetPosition());
  // The factor makes small losses count: a line of 100 that ends at 90 gives 0.5, and at 80
  // already 1. A line of no length gives 0 instead of a division by zero.
  return whole > 0 ? std::clamp(5 * (1 - free / whole), 0.f, 1.f) : 0;
}
