/*
 * Poses the guns of one weapon on each update. The aim comes from the hull's visual, is turned
 * into a pitch relative to the turret and limited to the weapon's range; the recoil shifts the gun
 * along its own z. The constructor poses everything once by force, so the guns are right before
 * the first frame.
 */
#include "battle/visual/VehicleWeaponVisual.h"

#include "battle/vehicle/VehicleBase.h"
#include "battle/vehicle/VehicleWeapon.h"
#include "core/util/Geometry.h"
#include "tables/rows_equip.h"

VehicleWeaponVisual::VehicleWeaponVisual(VehicleWeapon& weapon, std::vector<Ref<engine::Node>> objects)
    : VehicleEquipmentVisual(weapon, std::move(objects)), weapon_(weapon) {
  for (const auto& gun : GetGameObjects()) fireTurrets_.emplace_back(gun);
  UpdateVisual(0, true);
}

void VehicleWeaponVisual::UpdateVisual(float DeltaTime, bool force) {
  const VehicleBase& vehicle = weapon_.Vehicle();
  const VehicleVisual* hull = vehicle.GetVehicleVisual();
  if (!hull || (!force && (vehicle.IsDie() || !vehicle.IsRenderable(false)))) return;
  // Advanced once per update, so all guns of the weapon jump together. The shift is added to the
  // stored place and doesn't build up.
  const float back = weapon_.FireTurretAnimAomunt * recoil_.Advance(DeltaTime);
  const engine::Quat aim = engine::FromEuler(hull->GetVehicleFireAngle());
  for (const auto& [gun, place, muzzles, bases] : fireTurrets_) {
    if (!gun) continue;
    // relative to the turret; down is positive
    const Ref<engine::Node> turret = gun->Parent();
    const engine::Vec3 angles = ToEuler(turret ? Normalize(Inverse(turret->Rotation()) * aim) : aim);
    // Limits count up as positive, so they swap ends and signs: -5 to 20 becomes -20 to 5. An
    // angle of 330 is read as -30 and held at -20.
    const float pitch =
        engine::Clamp(GameUtil::Signed180(angles.x), -weapon_.FireYawAngleMax, -weapon_.FireYawAngleMin);
    gun->SetLocalPose({place.x, place.y, place.z + back}, engine::AngleAxis(pitch, engine::kRight));
  }
}

// Large guns stay visible at any distance, and on wrecks. So does the gun in the first slot, whatever its kind.
void VehicleWeaponVisual::VehicleViewLODChanged(EVehicleViewLOD NewLOD) {
  using enum EVehicleEquipmentType;
  const EVehicleEquipmentType type = weapon_.EquipmentType();
  const bool main =
      type == Equipment_MainCannon || type == Equipment_Artillery || weapon_.EquipSlotData().id % 100 == 1;
  // Only the farthest level is replaced; the nearer ones pass unchanged.
  VehicleEquipmentVisual::VehicleViewLODChanged(main && NewLOD == ViewLOD_2 ? ViewLOD_1 : NewLOD);
}
