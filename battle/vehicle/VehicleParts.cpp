#include "battle/vehicle/VehicleParts.h"

#include "battle/lockstep/LockStepManager.h"
#include "battle/vehicle/ServerUpdates.h"
#include "battle/vehicle/VehicleAmmo.h"
#include "battle/vehicle/VehicleArmor.h"
#include "battle/vehicle/VehicleBase.h"
#include "rules/garage/EquipRules.h"
#include "rules/growth/VehicleSlots.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

using enum EVehicleEquipmentType;

namespace {

bool IsEquipmentWeapon(int type) {
  return (type >= Num(Equipment_MainCannon) && type <= Num(Equipment_Mine)) ||
         type == Num(Equipment_CassetteArtillery) || type == Num(Equipment_Artillery);
}

std::vector<VehicleEquipInfo> DefaultParts(const ::StdVehicle& row) {
  std::vector<VehicleEquipInfo> parts;
  for (const StdEquipSlot* slot : SlotsOf(row.id))
    parts.push_back({.Equip = GetMetaData<StdEquip>(slot->init_weapon_id), .EquipSlot = slot});
  return parts;
}

// The server identifies a slot by its row, or by its number on the vehicle.
const StdEquipSlot* ListedSlot(std::int64_t slot, const ::StdVehicle* row) {
  if (const auto* listed = GetMetaData<StdEquipSlot>(slot)) return listed;
  return row ? GetMetaData<StdEquipSlot>(VehicleSlot(row->id, int(slot))) : nullptr;
}

std::vector<VehicleEquipInfo> ListedParts(const std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO>& infos,
                                          const ::StdVehicle* row) {
  std::vector<VehicleEquipInfo> parts;
  for (const auto& info : infos)
    parts.push_back({.ServerSlotIndex = int(info.index),
                     .Equip = GetMetaData<StdEquip>(info.stdid),
                     .EquipSlot = ListedSlot(info.slot, row),
                     .EquipInfo = info,
                     .HP = int(info.HP)});
  return parts;
}

}  // namespace

VehicleBase& VehicleParts::Self() { return static_cast<VehicleBase&>(*this); }

void VehicleParts::CreateVehicleEquipments(const Weapons& EquipInfos, const Props& VehicleProps,
                                           VoidFunctionCallback finished) {
  const ::StdVehicle* row = Self().Data().StdVehicle();
  std::vector<VehicleEquipInfo> parts = EquipInfos ? ListedParts(*EquipInfos, row)
                                        : row      ? DefaultParts(*row)
                                                   : std::vector<VehicleEquipInfo>();
  std::erase_if(parts, [](const VehicleEquipInfo& part) { return !part.EquipSlot || !part.Equip; });
  for (VehicleEquipInfo& part : parts) part.VehicleProps = VehicleProps;
  // Armour plates and ammunition don't delay `finished`.
  const VehicleEquipInfo* ammo = nullptr;  // there is room for one kind beside the vehicle: the best
  for (const VehicleEquipInfo& part : parts) {
    const int type = part.EquipSlot->equip_weapontype;
    if (type == Num(Equipment_Bullet) && (!ammo || part.Equip->equip_star >= ammo->Equip->equip_star)) ammo = &part;
    if (IsPlate(type)) LoadPlate(part);
  }
  if (ammo && !Self().ArenaVehicle()) LoadAmmo(*ammo);
  std::erase_if(parts, [](const auto& part) { return !IsEquipmentWeapon(part.EquipSlot->equip_weapontype); });
  LoadWeapons(parts, std::move(finished));
}

// Ammunition is listed at once, so that it goes with the other parts if they are swapped before it is loaded.
void VehicleParts::LoadAmmo(const VehicleEquipInfo& part) {
  const auto ammo = std::make_shared<VehicleAmmo>(Self(), part);
  vehicleEquipments_.push_back(ammo);
  const auto loaded = [this, ammo](bool mounted) {
    if (mounted)
      OnMounted(*ammo);
    else
      std::erase(vehicleEquipments_, ammo);
  };
  ammo->LoadModel(ammo->ModelResource(), {Self(), loaded});
}

// A plate is listed at once, since it can be shot off before its model is loaded.
void VehicleParts::LoadPlate(const VehicleEquipInfo& part) {
  const auto plate = std::make_shared<VehicleArmor>(Self(), part);
  vehicleEquipments_.push_back(plate);
  const auto loaded = [this, plate](bool mounted) {
    if (!mounted) return;
    OnMounted(*plate);
    plate->ShowPlate();
  };
  plate->LoadModel(plate->FileRes(), {Self(), loaded});
}

void VehicleParts::LoadWeapons(std::span<const VehicleEquipInfo> parts, VoidFunctionCallback finished) {
  if (parts.empty()) {
    CreateWeaponsFinished();
    return finished();
  }
  // Creates the groups in the order of the slots, since the models are loaded in any order.
  for (const VehicleEquipInfo& part : parts) GetWeaponGroupBySlot(*part.EquipSlot);
  const auto left = std::make_shared<std::size_t>(parts.size());
  for (const VehicleEquipInfo& part : parts) {
    const auto weapon = std::make_shared<VehicleWeapon>(Self(), part);
    const std::weak_ptr<VehicleWeaponGroup> itsGroup = GetWeaponGroupBySlot(*part.EquipSlot).weak_from_this();
    const auto loaded = [this, weapon, itsGroup, left, finished](bool mounted) {
      const auto group = itsGroup.lock();
      if (!group) return;  // meanwhile other weapons were chosen, in the garage
      const bool usable = mounted || weapon->EquipmentType() == Equipment_Mine;  // mines need no model
      if (usable) {
        Mount(weapon);
        group->AddWeapon(weapon);
      }
      if (--*left > 0) return;
      CreateWeaponsFinished();
      finished();
    };
    weapon->LoadModel(weapon->ModelResource(), {Self(), loaded});
  }
}

void VehicleParts::Mount(std::shared_ptr<VehicleEquipment> part) {
  part->bCanFire = partsCanFire_;
  part->OnlyRocketFireSign = onlyRocketsFire_;
  vehicleEquipments_.push_back(part);
  OnMounted(*part);
}

void VehicleParts::SetPartsCanFire(bool can) {
  partsCanFire_ = can;
  for (const auto& part : vehicleEquipments_) part->bCanFire = can;
}
void VehicleParts::SetOnlyRocketsFire(bool only) {
  onlyRocketsFire_ = only;
  for (const auto& part : vehicleEquipments_) part->OnlyRocketFireSign = only;
}

void VehicleParts::CreateWeaponsFinished() {
  ServerUpdates::OnSetUp(Self());
  std::erase_if(vehicleWeapons_, [](const auto& group) { return group->GetWeapons().empty(); });
  // Another player may have chosen one while this client was loading them.
  const bool chosen = std::ranges::find(vehicleWeapons_, ActivedWeapon) != vehicleWeapons_.end();
  if (!vehicleWeapons_.empty()) ActiveWeapon(chosen ? ActivedWeapon : vehicleWeapons_.front());
  for (const auto& group : vehicleWeapons_) group->CreateWeaponFinished();
  if (VehicleVisual* hull = Self().GetVehicleVisual()) hull->AllWeaponCreateFinished();
  weaponCreateFinished_ = true;
  for (const auto& state : std::exchange(skillStates_, {})) AddEquipmentSkillState(state);
  for (const auto& state : std::exchange(fireStates_, {})) AddEquipmentFireState(state);
  // Who returns to a running battle had perhaps chosen another one before.
  if (LockStepManager::Instance().IsReady()) Self().SendActiveWeaponTypeToServer();
}

void VehicleParts::AddEquipmentSkillState(const PROTO_ARENA_LOGIC::TSM_WEAPON_STATUS& state) {
  if (!weaponCreateFinished_) return skillStates_.push_back(state);
  for (const auto& group : vehicleWeapons_)
    if (const auto weapon = group->GetVehicleEquipmentBySlotID(int(state.slotID)))
      weapon->UpdateEquipmentBulletSkill(state);
}

void VehicleParts::AddEquipmentFireState(const PROTO_ARENA_LOGIC::TSM_WEAPON_ENABLE& state) {
  if (!weaponCreateFinished_) return fireStates_.push_back(state);
  for (const auto& group : vehicleWeapons_)
    if (Num(group->WeaponType) == int(state.equipType))
      for (const auto& weapon : group->GetWeapons()) weapon->bCanFire = state.enable;
}

VehicleWeaponGroup& VehicleParts::GetWeaponGroupBySlot(const StdEquipSlot& slot) {
  const auto type = EVehicleEquipmentType(slot.equip_weapontype);
  for (const auto& group : vehicleWeapons_)
    if (group->WeaponType == type) return *group;
  return *vehicleWeapons_.emplace_back(std::make_shared<VehicleWeaponGroup>(Self(), type));
}

std::shared_ptr<VehicleEquipment> VehicleParts::GetVehicleEquipmentBySlotID(int SlotID) const {
  const auto found =
      std::ranges::find(vehicleEquipments_, SlotID, [](const auto& part) { return part->EquipSlotData().id; });
  return found == vehicleEquipments_.end() ? nullptr : *found;
}

void VehicleParts::ActiveWeapon(std::shared_ptr<VehicleWeaponGroup> group) {
  const bool changes = weaponCreateFinished_ && group != ActivedWeapon;
  if (ActivedWeapon) ActivedWeapon->WeaponActived = false;
  ActivedWeapon = std::move(group);
  if (!ActivedWeapon) return;
  ActivedWeapon->WeaponActived = true;
  ActorProperty& properties = Self().Data().GetProperty();
  properties.SetActorProperty(ActPropDef::FireRotSpeed, Self().GetFireRotateSpeed());
  properties.SetActorProperty(ActPropDef::FireYawRotSpeed, ActivedWeapon->WeaponFireYawRotateSpeed);
  if (changes) Self().SendActiveWeaponTypeToServer();
}

void VehicleParts::ActiveWeapon(EVehicleEquipmentType type) {
  for (const auto& group : vehicleWeapons_)
    if (group->WeaponType == type) return ActiveWeapon(group);
}

void VehicleParts::ClearEquipments() {
  ActivedWeapon = nullptr;
  vehicleWeapons_.clear();
  vehicleEquipments_.clear();
}
