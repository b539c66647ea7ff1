/*
 * Combines a vehicle's table rows with the server's record of it, and answers questions about its
 * slots, weapons, parts and score. The constructor collects the slots and part rows once; the
 * later methods filter these by CurRank or match them with what is mounted. A vehicle without a
 * record has rank 0, and one without a table row has no slots or parts, so the methods handle both
 * cases.
 */
#include "state/garage/vehicles/AVehicle.h"

#include "base/Enum.h"
#include "state/garage/equipment/EquipManager.h"
#include "state/garage/items/ItemManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_item.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <cmath>

using enum EVehicleEquipmentType;

// The order matters: the record gives CurRank, and the part rows must be there before
// UpdateVehicleBasePart can look up their ranks. The score comes last, when the rest is filled in.
// Without a given record, the one in VehicleDatas is used if there is one.
AVehicle::AVehicle(std::uint32_t id, std::optional<Record> record) : row_(GetMetaData<StdVehicle>(id)) {
  if (!record)
    if (const auto own = VehicleDatas::Ins().GetVehicleById(int(id))) record = own->ServerDataVehicle();
  SetServerDataVehicle(std::move(record));
  CurRank = record_ ? int(record_->Rank) : 0;
  constexpr int kSlots = 19;
  for (int i = 1; row_ && i <= kSlots; ++i) {
    const auto* slot = GetMetaData<StdEquipSlot>(VehicleSlot(row_->id, i));
    if (!slot) continue;
    const int type = slot->equip_weapontype;
    // Slots of other types than these and the four advance types below are in neither list, so the
    // methods here don't see them.
    if ((type >= 1 && type <= 13) || type == 900 || type == 901) slots_.push_back(slot);
    if (type >= 1001 && type <= 1004) advanceSlots_.push_back(slot);
  }
  // Parts are numbered from 1 in the tables, but from 0 in BasePartList.
  for (int i = 0; row_ && i < int(BasePartList.size()); ++i)
    BasePartList[std::size_t(i)].ProtoBasePart = GetMetaData<StdFightparts>(VehiclePart(row_->id, i + 1));
  UpdateVehicleBasePart();
  GetVehicleScore(false);
}

// Replaces the record and the paint choices only. CurRank, the parts and the score keep their
// values, and without a record the paint choices do too.
void AVehicle::SetServerDataVehicle(std::optional<Record> record) {
  record_ = std::move(record);
  if (!record_) return;
  UsePaintStyle = record_->UseEquipPaintStyle;
  UsePaintTheme = record_->UsePaintTheme;
}

int AVehicle::Id() const { return row_ ? int(row_->id) : 0; }
EVehicleType AVehicle::VehicleType() const { return row_ ? EVehicleType(row_->type) : EVehicleType::Vehicle_None; }

// ---- slots

bool AVehicle::EquipSlotIsUnlock(int weaponType) const {
  // A single unlocked slot of this type is enough. Type 0 never counts as unlocked.
  return weaponType != 0 && std::ranges::any_of(slots_, [&](const StdEquipSlot* slot) {
           return slot->equip_weapontype == weaponType && slot->unlock_rank <= CurRank;
         });
}

int AVehicle::GetVehicleBulletUnlockRank() const {
  // 0 means that no such slot was found yet, and is also the result if there is none. Slots that
  // unlock at ranks 4 and 2 give 2.
  int lowest = 0;
  for (const StdEquipSlot* slot : slots_)
    if (slot->equip_weapontype == int(Equipment_Bullet) && (lowest == 0 || slot->unlock_rank < lowest))
      lowest = slot->unlock_rank;
  return lowest;
}

std::vector<const StdEquipSlot*> AVehicle::NextUnLockEquip() const {
  std::vector<const StdEquipSlot*> next;
  // At rank 3 these are the slots that unlock at rank 4. At the highest rank, or without a row,
  // the list is empty.
  if (row_ && CurRank < row_->rank_max)
    std::ranges::copy_if(slots_, std::back_inserter(next),
                         [&](const StdEquipSlot* slot) { return slot->unlock_rank == CurRank + 1; });
  return next;
}

std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO> AVehicle::GetProtoDefaultWeaponInfo(bool FullRank) const {
  std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO> weapons;
  // Without FullRank these are the weapons of a new vehicle at rank 1, whatever CurRank is.
  for (const StdEquipSlot* slot : slots_)
    if (FullRank || slot->unlock_rank == 1)
      weapons.push_back({.slot = std::uint32_t(slot->id),
                         .stdid = std::uint32_t(slot->init_weapon_id),
                         .rank = std::uint32_t(slot->init_weapon_rank),
                         .level = std::uint32_t(slot->init_weapon_level)});
  return weapons;
}

std::vector<PROTO_ARENA_LOGIC::TWEAPON_INFO> AVehicle::MountedWeapons() const {
  // Starts with the default weapon of each slot, including those still locked, so a slot without
  // mounted equipment keeps its default.
  auto weapons = GetProtoDefaultWeaponInfo(true);
  const std::vector<PROTO_VEHICLE::stEquip> mounted = Setup().All<PROTO_VEHICLE::stEquip>();
  for (PROTO_ARENA_LOGIC::TWEAPON_INFO& weapon : weapons)
    if (const auto own = std::ranges::find(mounted, weapon.slot, &PROTO_VEHICLE::stEquip::EquipSlotStdID);
        own != mounted.end())
      weapon = {.slot = weapon.slot, .stdid = own->EquipStdID, .rank = own->Rank, .level = own->Level};
  return weapons;
}

// ---- base parts

void AVehicle::UpdateVehicleBasePart() {
  const auto& ranks = VehicleDatas::Ins().VehiclesBasePartList;
  for (VehicleBasePart& part : BasePartList) {
    // The ranks come from the list in VehicleDatas, not from record_. A part that has no row or
    // isn't in that list gets rank 0.
    const auto found = part.ProtoBasePart ? std::ranges::find(ranks, std::uint32_t(part.ProtoBasePart->id),
                                                              &PROTO_VEHICLE::stBasePart::PartStdID)
                                          : ranks.end();
    part.CurPartRank = found == ranks.end() ? 0 : int(found->Rank);
  }
}

bool AVehicle::VehicleIsNeedItem(std::uint32_t itemId) const {
  const auto* item = GetMetaData<StdItem>(itemId);
  using enum ItemManager::ItemStuffType;
  // Only these two kinds of material can be needed, so other items are refused before the search
  // through parts and equipment.
  if (!item || (item->material_type != Num(StuffType_Carrying) && item->material_type != Num(StuffType_Weapon)))
    return false;
  return std::ranges::any_of(BasePartList,
                             [&](const VehicleBasePart& part) { return part.CurPartIsneedItem(*this, itemId); }) ||
         std::ranges::any_of(slots_, [itemId](const StdEquipSlot* slot) {
           // Null if nothing is mounted in the slot, which then needs no items.
           const auto* mounted = EquipManager::Ins().GetEquipDataByEquipSlotId(std::uint32_t(slot->id));
           return mounted && EquipManager::EquipIsNeedItem(*mounted, itemId);
         });
}

// Stores the score instead of returning it, so a call with fullLev replaces the present score
// until the next call. Without a row there is no highest rank, and the present setup is used
// either way.
void AVehicle::GetVehicleScore(bool fullLev) {
  score_ = VehicleScore(fullLev && row_ ? FactorySetup(std::uint32_t(row_->id), row_->rank_max) : Setup());
}
