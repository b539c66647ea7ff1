/*
 * Keeps the numbers, the firing skill and the models of one weapon in step. The numbers start from
 * the tables and are then overlaid with the server's, if there is one; they live in the
 * WeaponValues base, and UpdateReloadCD and UpdateMaxCount pass them on to the skill. The skill is
 * created later, by CreateWeaponSkill. Until then, messages about rounds and reloading are
 * dropped, while UpdateServerProps still stores its values, so that the skill begins with them.
 */
#include "battle/vehicle/VehicleWeapon.h"

#include "battle/vehicle/MiddleOf.h"
#include "battle/vehicle/VehicleBase.h"
#include "battle/visual/VehicleWeaponVisual.h"
#include "battle/weapons/skills/ActorSkillManager.h"
#include "engine/physics/query.h"
#include "scene/effects/ParticleManager.h"
#include "tables/rows_battle.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

VehicleWeapon::VehicleWeapon(VehicleBase& vehicle, const VehicleEquipInfo& info)
    : VehicleEquipment(vehicle, info),
      WeaponValues(TableWeaponValues(*info.Equip, *info.EquipSlot, vehicle.Data().StdVehicle())),
      BulletTargetLayer(DefaultBulletTargetLayer()),
      mServerValues(info.EquipInfo.has_value()) {
  // Without a server the table values from the initializer list stay as they are.
  if (!mServerValues) return;
  // The item's own properties go in first and the vehicle's after them, so that buffed values
  // aren't overwritten by older ones.
  WeaponValues::UpdateServerProps(EquipmentType(), info.EquipInfo->props);
  // Those of the vehicle include what buffs have changed since the battle began.
  WeaponValues::UpdateServerProps(EquipmentType(), info.VehicleProps);
}

void VehicleWeapon::UpdateServerProps(const std::vector<PROTO_ARENA_LOGIC::TProp>& props) {
  // The values must change before the skill is told, because BulletCount and the cached times are
  // read from them.
  WeaponValues::UpdateServerProps(EquipmentType(), props);
  if (MainWeaponSkill) MainWeaponSkill->UpdateMaxCount(BulletCount);
  UpdateReloadCD();
}

std::string VehicleWeapon::ModelResource() const {
  const StdEquip& equip = EquipData();
  // A painted hull decides first, then the slot's own model, and last the item's model in the
  // vehicle's colour.
  if (const VehicleVisual* hull = Vehicle().GetVehicleVisual())
    if (std::string painted = hull->Painted().GetWeaponThemeResId(EquipmentType()); !painted.empty()) return painted;
  if (!EquipSlotData().default_equip_resource.empty()) return EquipSlotData().default_equip_resource;
  const ::StdVehicle* row = Vehicle().Data().StdVehicle();
  const int color = row ? row->colortype : 1;
  // A colortype of 2 gives resource2 and 3 gives resource3; other values, or a vehicle without a
  // row, give the plain resource.
  return color == 3 ? equip.resource3 : color == 2 ? equip.resource2 : equip.resource;
}

// ---- skill

void VehicleWeapon::CreateWeaponSkill(BattleSkillBase* GroupSkill) {
  // A second call keeps the existing skill with its rounds and running times.
  if (MainWeaponSkill) return;
  const StdEquipSlot& slot = EquipSlotData();
  VehicleBase& vehicle = Vehicle();
  const auto* row = GetMetaData<StdSkill>(slot.fire_skill1);
  MainWeaponSkill = vehicle.SkillManager().CreateSkill(
      {.Info = row, .Owner = &vehicle, .Weapon = this, .GroupSkill = GroupSkill}, !vehicle.IsLocalVehicle());
  if (!MainWeaponSkill) return;
  // Casts share the lock bits of driving orders, so skill ids must be below 15.
  MainWeaponSkill->SetSkillID(mServerValues ? SlotServerIndex : int(slot.id % 100));
  MainWeaponSkill->ServerSyncID = ServerSyncID;
  // A new skill starts with a full magazine.
  MainWeaponSkill->UpdateMaxCount(BulletCount);
  MainWeaponSkill->UpdateCount(BulletCount);
  // This sets both times from the cached values, so it has to come before the slot's own times
  // below, which it would overwrite.
  UpdateReloadCD();
  // Without a server, the slot's row can say how long a shot and a round take.
  if (!mServerValues && slot.cd > 0) MainWeaponSkill->UpdateCD(slot.cd / 1000);
  if (!mServerValues && slot.reload_cd > 0) MainWeaponSkill->UpdatePerReloadCD(slot.reload_cd / 1000);
}

void VehicleWeapon::UpdateReloadCD() {
  if (!MainWeaponSkill) return;
  // A cassette skill waits only briefly between shots and reloads the magazine as a whole; for the
  // others the full reload time lies between shots.
  MainWeaponSkill->UpdateCD(MainWeaponSkill->IsCassetteSkill() ? CachedPreFireCD : CachedTotolReloadCD);
  // 12 s for 4 rounds make 3 s a round. The lower limit of 1 avoids a division by zero.
  MainWeaponSkill->UpdatePerReloadCD(CachedTotolReloadCD / float(std::max(1, BulletCount)));
  MainWeaponSkill->UpdateTotalReloadCD(CachedTotolReloadCD);
}

void VehicleWeapon::UpdateEquipmentBulletSkill(const PROTO_ARENA_LOGIC::TSM_WEAPON_STATUS& EquipState) {
  if (!MainWeaponSkill) return;
  bCanFire = EquipState.enable;
  // The weapon keeps the number as well, since CreateWeaponSkill hands it to the skill.
  ServerSyncID = MainWeaponSkill->ServerSyncID = int(EquipState.syncID);
  MainWeaponSkill->UpdateCount(int(EquipState.bulletCount));
  // The server counts in milliseconds: 2500 becomes 2.5 s. When it isn't reloading, the skill's
  // time is left alone.
  if (EquipState.reloading) MainWeaponSkill->UpdateElapsingCD(float(EquipState.elapsingCDTime) / 1000);
}

void VehicleWeapon::UpdateEquipmentIncBulletCount(int IncCount) {
  if (!MainWeaponSkill) return;
  // With 3 of 5 rounds, 4 more give 5, not 7. A maximum of 0 still admits one round.
  MainWeaponSkill->UpdateCount(std::min(MainWeaponSkill->Count() + IncCount, std::max(1, MainWeaponSkill->MaxCount())));
  MainWeaponSkill->UpdatePerReloadCD(CachedTotolReloadCD / float(std::max(1, BulletCount)));
  // A full magazine has nothing left to load, so the wait ends. A cassette skill keeps its wait,
  // which is the pause between two shots.
  if (!MainWeaponSkill->IsCassetteSkill() && MainWeaponSkill->Count() >= MainWeaponSkill->MaxCount())
    MainWeaponSkill->ClearSkillCD();
}

void VehicleWeapon::UpdateEquipmentDecSkillCD(float DecCD) {
  if (MainWeaponSkill) MainWeaponSkill->UpdateDecSkillCD(DecCD);
}

void VehicleWeapon::OnRelive() {
  if (MainWeaponSkill) MainWeaponSkill->ReloadSkill();
}

// ---- shells

std::uint32_t VehicleWeapon::DefaultBulletTargetLayer() {
  using A = GameActor;
  // LAYER_ACTOR_LOCAL is left out because it depends on who fires; GetBulletTargetLayer adds it.
  return engine::Layers(A::LAYER_WATER, A::LAYER_BUNKER, A::LAYER_DESTORY_WOOD, A::LAYER_DESTORY_CONCRETE,
                        A::LAYER_FALL_DOWN_TREE, A::LAYER_ACTOR, A::LAYER_TERRAIN, A::LAYER_INVISIBLE, A::LAYER_BORDER,
                        A::LAYER_BRIDGE, A::LAYER_BUNKER_BROKEN, A::LAYER_FALL_DOWN_TREE_GRASS,
                        A::LAYER_BUNKER_BROKEN_BUFF, A::LAYER_BOX, A::LAYER_JUMP);
}

std::uint32_t VehicleWeapon::GetBulletTargetLayer() const {
  return Vehicle().IsLocalVehicle() ? BulletTargetLayer
                                    : BulletTargetLayer | engine::Layers(GameActor::LAYER_ACTOR_LOCAL);
}

std::span<VehicleWeaponFireSlot> VehicleWeapon::WeaponFireSlots() const {
  // The cast holds because CreateEquipmentVisual below creates no other type. Before there is a
  // visual, the result is empty.
  auto* visual = static_cast<VehicleWeaponVisual*>(EquipmentVisual());
  return visual ? visual->GetWeaponFireSlots() : std::span<VehicleWeaponFireSlot>();
}

engine::Vec3 VehicleWeapon::GetMainWeaponFirePos() const {
  const auto slots = WeaponFireSlots();
  return slots.empty() ? Vehicle().GetPosition() : slots.front().MainFirePos();
}

void VehicleWeapon::PlayFireEffect(const BattleSkillBase& Skill) {
  // The group passes the same skill to each of its weapons, so all but the one that fired stop
  // here.
  if (Skill.WeaponOwner().get() != this) return;
  if (auto* visual = static_cast<VehicleWeaponVisual*>(EquipmentVisual())) visual->PlayFireEffect();
  if (&Skill == MainWeaponSkill.get() && !EquipSlotData().fire_ground_particle.empty())
    ParticleManager::Spawn(Play_NotLoop, EquipSlotData().fire_ground_particle, DrawnPlaceOf(Vehicle()));
}

std::unique_ptr<VehicleEquipmentVisual> VehicleWeapon::CreateEquipmentVisual(std::vector<Ref<engine::Node>> objects) {
  return std::make_unique<VehicleWeaponVisual>(*this, std::move(objects));
}
