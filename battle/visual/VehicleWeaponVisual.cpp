#include "battle/visual/VehicleWeaponVisual.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleWeapon.h"
#include "core/util/Geometry.h"

VehicleWeaponVisual::VehicleWeaponVisual(VehicleWeapon& weapon, std::vector<Ref<engine::Node>> objects)
    : VehicleEquipmentVisual(weapon, std::move(objects)), Weapon(weapon) {
  for (const auto& gun : GetGameObjects()) mFireTurrets.emplace_back(gun);
  UpdateVisual(0, true);
}

void VehicleWeaponVisual::UpdateVisual(float DeltaTime, bool force) {
  const VehicleBase& vehicle = Weapon.Vehicle();
  const VehicleVisual* hull = vehicle.GetVehicleVisual();
  if (!hull || (!force && (vehicle.IsDie() || !vehicle.IsRenderable(false)))) return;
  const float back = Weapon.FireTurretAnimAomunt * recoil_.Advance(DeltaTime);
  const engine::Quat aim = engine::FromEuler(hull->GetVehicleFireAngle());
  for (const auto& [gun, place, muzzles, bases] : mFireTurrets) {
    if (!gun) continue;
    // relative to the turret; down is positive
    const Ref<engine::Node> turret = gun->Parent();
    const engine::Vec3 angles = ToEuler(turret ? Normalize(Inverse(turret->Rotation()) * aim) : aim);
    const float pitch = engine::Clamp(GameUtil::Signed180(angles.x), -Weapon.FireYawAngleMax, -Weapon.FireYawAngleMin);
    gun->SetLocalPose({place.x, place.y, place.z + back}, engine::AngleAxis(pitch, engine::kRight));
  }
}

// The main gun stays visible at any distance.
void VehicleWeaponVisual::VehicleViewLODChanged(EVehicleViewLOD NewLOD) {
  using enum EVehicleEquipmentType;
  const bool main = Weapon.EquipmentType() == Equipment_MainCannon || Weapon.EquipmentType() == Equipment_Artillery;
  VehicleEquipmentVisual::VehicleViewLODChanged(main && NewLOD == ViewLOD_2 ? ViewLOD_1 : NewLOD);
}
