#include "battle/vehicle/VehicleArmor.h"

#include "base/Split.h"
#include "battle/vehicle/VehicleBase.h"
#include "rules/battle/FindProp.h"
#include "rules/battle/PlateHp.h"
#include "scene/GameActor.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using engine::Node;

namespace {

const StdVehicleArm* ModelOf(const VehicleBase& vehicle, std::int64_t equip) {
  const ::StdVehicle* row = vehicle.Data().StdVehicle();
  const std::string id = std::to_string(equip);
  for (const StdVehicleArm& model : GetMetaDataMap<StdVehicleArm>()) {
    bool fits = false;
    ForEachPart(model.Armid, "|", [&](std::string_view part) { fits |= part == id; });
    if (fits && row && model.vehiclemodel == row->res_id) return &model;
  }
  return nullptr;
}

// A plate that belongs to the vehicle's own model, and that the mounted one replaces.
std::string_view OwnPlate(EVehicleEquipmentType side) {
  using enum EVehicleEquipmentType;
  return side == Equipment_ArmorFront  ? "qianlj_01"
         : side == Equipment_ArmorBack ? "houlj_01"
         : side == Equipment_ArmorLeft ? "zuolj_01"
                                       : "youlj_01";
}

}  // namespace

VehicleArmor::VehicleArmor(VehicleBase& vehicle, const VehicleEquipInfo& info)
    : VehicleEquipment(vehicle, info), model_(ModelOf(vehicle, EquipData().equip_id)) {
  // Who returns to a battle gets damaged plates: their records have the hit points that are left.
  const auto hull = FindProp(info.VehicleProps, VehicleProp::HitPoints);
  if (info.EquipInfo && hull) SetMaxHp(std::max(GetHP(), PlateHp(*info.EquipInfo, *hull)));
}

std::string VehicleArmor::FileRes() const { return model_ ? model_->FBXname : std::string(); }

std::unique_ptr<VehicleEquipmentVisual> VehicleArmor::CreateEquipmentVisual(std::vector<Ref<Node>> objects) {
  const Ref<Node> hull = Vehicle().GetVehicleVisual()->GetGameObject();
  for (Ref<Node>& object : objects) {
    // Plates may be loaded after the vehicle was scaled, for example on a pedestal, so they need its scale, too.
    if (hull) object->SetLocalScale(engine::Scale(object->LocalScale(), hull->WorldScale()));
    const Ref<Node> plate = model_ ? engine::FindInTree(*object, model_->Armmodel) : nullptr;
    if (!plate || plate == object) continue;
    plate->SetParent(object->Parent());
    engine::DestroyNow(std::exchange(object, plate));
  }
  if (const Ref<Node> own = Vehicle().GetVehicleVisual()->GetChildTranform(OwnPlate(EquipmentType())))
    own->SetActive(false);
  return std::make_unique<VehicleEquipmentVisual>(*this, std::move(objects));
}

void VehicleArmor::ShowPlate() {
  if (!EquipmentVisual()) return;
  const bool whole = (GetHP() > 0 && !Vehicle().IsDie()) || GameActor::IsOnDepotStage();
  const bool shown = whole && !Vehicle().GetVehicleVisual()->Painted().IsUsingTheme();
  for (const Ref<Node>& plate : EquipmentVisual()->GetGameObjects())
    if (plate) plate->SetActive(shown);
}
