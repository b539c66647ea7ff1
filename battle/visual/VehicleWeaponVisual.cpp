#include "battle/visual/VehicleWeaponVisual.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleWeapon.h"
#include "core/util/Geometry.h"
#include "core/util/SceneUtil.h"

using engine::Vec3;

VehicleWeaponVisual::VehicleWeaponVisual(VehicleWeapon& weapon, std::vector<Ref<engine::Node>> objects)
    : VehicleEquipmentVisual(weapon, std::move(objects)), Weapon(weapon) {
  UpdateVisual(0, true);
}

Vec3 VehicleWeaponVisual::MainFirePos() const {
  const Ref<engine::Node> gun = GetGameObjects().empty() ? nullptr : GetGameObjects().front();
  const Ref<engine::Node> muzzle = GameUtil::FindSubGameObjectApproach(gun, "firepos");
  return muzzle ? muzzle->Position() : gun ? gun->Position() : Weapon.Vehicle().GetPosition();
}

void VehicleWeaponVisual::UpdateVisual(float DeltaTime, bool force) {
  const VehicleBase& vehicle = Weapon.Vehicle();
  const VehicleVisual* hull = vehicle.GetVehicleVisual();
  if (!hull || (!force && (vehicle.IsDie() || !vehicle.IsRenderable(false)))) return;
  const float back = Weapon.FireTurretAnimAomunt * recoil_.Advance(DeltaTime);
  for (const auto& gun : GetGameObjects()) {
    if (!gun) continue;
    gun->SetEuler(hull->GetVehicleFireAngle());
    // Against the turret, down is positive.
    const float pitch =
        engine::Clamp(GameUtil::Signed180(gun->LocalEuler().x), -Weapon.FireYawAngleMax, -Weapon.FireYawAngleMin);
    gun->SetLocalPose({0, 0, back}, engine::AngleAxis(pitch, engine::kRight));
  }
}

// The main gun is seen from everywhere.
void VehicleWeaponVisual::VehicleViewLODChanged(EVehicleViewLOD NewLOD) {
  using enum EVehicleEquipmentType;
  const bool main = Weapon.EquipmentType() == Equipment_MainCannon || Weapon.EquipmentType() == Equipment_Artillery;
  VehicleEquipmentVisual::VehicleViewLODChanged(main && NewLOD == ViewLOD_2 ? ViewLOD_1 : NewLOD);
}
