/*
 * Keeps a part's hit points and firing state, and loads its model asynchronously, one instance for
 * each mount node. LoadModel starts the loads, which share one Loading record; OnModel attaches
 * what arrives and counts down. The last arrival builds the visual and reports the result.
 */
#include "battle/vehicle/VehicleEquipment.h"

#include "base/Format.h"
#include "base/Split.h"
#include "battle/vehicle/VehicleBase.h"
#include "core/Services.h"
#include "core/util/SceneUtil.h"
#include "engine/log.h"
#include "resources/GamePathHelper.h"
#include "resources/ResourceSubsystem.h"
#include "tables/rows_equip.h"

// info.HP is both the current and the maximum value. At 0 or less the part starts with 0 of 1, so
// the maximum can't be 0. Equip and EquipSlot are borrowed and must not be null when they are
// used.
VehicleEquipment::VehicleEquipment(VehicleBase& vehicle, const VehicleEquipInfo& info)
    : SlotServerIndex(info.ServerSlotIndex),
      equip_(info.Equip),
      slot_(info.EquipSlot),
      vehicle_(&vehicle),
      hp_(std::max(info.HP, 0)),
      maxHP_(std::max(info.HP, 1)) {}

EVehicleEquipmentType VehicleEquipment::EquipmentType() const { return EVehicleEquipmentType(slot_->equip_weapontype); }

bool VehicleEquipment::CanFire() const {
  return bCanFire && (!OnlyRocketFireSign || EquipmentType() == EVehicleEquipmentType::Equipment_Rocket);
}

std::vector<Ref<engine::Node>> VehicleEquipment::Mounts() const {
  std::vector<Ref<engine::Node>> mounts;
  // "a|b" gives two mounts. A name that the model lacks is left out.
  ForEachPart(Trimmed(slot_->equip_slot), "|", [&](std::string_view name) {
    if (auto mount = vehicle_->GetVehicleVisual()->GetChildTranform(name)) mounts.push_back(mount);
  });
  return mounts;
}

void VehicleEquipment::LoadModel(const std::string& EquipRes, TFunctionCallback<bool> done) {
  const std::vector<Ref<engine::Node>> mounts = Mounts();
  if (mounts.empty() && !EquipRes.empty() && !slot_->equip_slot.empty())
    engine::LogError("The vehicle {0} has no node {1} for {2}", slot_->vehicle_id, slot_->equip_slot, EquipRes);
  // Here done is called before LoadModel returns, not later as after a load.
  if (mounts.empty() || EquipRes.empty()) return done(false);
  const std::string path = GamePathHelper::GetWeaponPath(EquipRes);
  // Shared, since each callback changes the same count. It is set to the full number before the
  // first load starts, so an early arrival can't end the loading.
  const auto loading = std::make_shared<Loading>(Loading{path, {}, mounts.size(), std::move(done)});
  // s; spreads the loading of a battle's models. In the garage the guns appear with their vehicle.
  const float spread = vehicle_->ArenaVehicle() ? 0.25f : 0.02f;
  for (const Ref<engine::Node>& mount : mounts) {
    const auto loaded = [this, loading, mount](Ref<engine::Node> object) { OnModel(*loading, mount, object); };
    ResourceSubsystem::LoadResourceInstanceAsyn(spread, path, {*this, loaded});
  }
}

void VehicleEquipment::OnModel(Loading& loading, const Ref<engine::Node>& mount, const Ref<engine::Node>& object) {
  if (object && mount && vehicle_) {
    GameUtil::AttachGameObject(mount, object);
    if (slot_->scale > 0) object->SetLocalScale(object->LocalScale() * slot_->scale);
    loading.objects.push_back(object);
  } else if (object) {
    engine::DestroyNow(object);  // the vehicle was removed meanwhile
  } else if (vehicle_) {
    Services::Ins().Toast(Format("Equip res not exist!---ID:{0}---Path:{1}", equip_->equip_id, loading.path));
  }
  // Failed loads count too, or done would never be called. With three mounts, left goes 2, 1, 0,
  // and only the last goes on.
  if (--loading.left > 0 || !vehicle_) return;
  // Objects that were loaded first may have been destroyed with an earlier hull.
  std::erase_if(loading.objects, [](const auto& one) { return !one; });
  // One remaining object is enough for success.
  if (loading.objects.empty()) return loading.done(false);
  // Set before done, so that the callback already finds EquipmentVisual().
  visual_ = CreateEquipmentVisual(std::move(loading.objects));
  loading.done(true);
}
