/*
 * Chooses the model and the place of the ammunition beside a vehicle; both methods ask the
 * vehicle's visual, so it must exist.
 */
#include "battle/vehicle/VehicleAmmo.h"

#include "battle/vehicle/VehicleBase.h"
#include "scene/camera/DepotCameraFollow.h"
#include "tables/rows_equip.h"

using engine::Node;

// The model of a weapon theme goes before the one in the equipment's row.
std::string VehicleAmmo::ModelResource() const {
  const std::string painted = Vehicle().GetVehicleVisual()->Painted().GetWeaponThemeResId(EquipmentType());
  return painted.empty() ? EquipData().resource : painted;
}

std::vector<Ref<Node>> VehicleAmmo::Mounts() const {
  const auto camera = DepotCameraFollow::Of(&Vehicle());
  const Ref<Node>& model = Vehicle().GetVehicleVisual()->GetGameObject();
  // Only for a vehicle that is displayed in the garage, not in a picture.
  if (!camera || !model || model->Parent() != camera->GetTargetHelperPos()) return {};
  // The camera's node serves as the only mount, so one model is displayed.
  return {camera->GetBulletTargetPos()};
}

std::unique_ptr<VehicleEquipmentVisual> VehicleAmmo::CreateEquipmentVisual(std::vector<Ref<Node>> objects) {
  return std::make_unique<VehicleEquipmentVisual>(*this, std::move(objects));
}
