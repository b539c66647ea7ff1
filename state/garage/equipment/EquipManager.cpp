/*
 * Keeps the list of the player's weapons in step with the server and answers what fits, what is
 * better and what can be raised. A weapon whose EquipSlotStdID is 0 lies in the storage; otherwise
 * it is mounted in that slot, and adding or updating a weapon first takes the former one out of
 * its slot. Only weapons with a table row get into the list, and the queries dereference these
 * rows without a check. Forging results are held apart from the list until Forged compares them
 * with the weapon's current place.
 */
#include "state/garage/equipment/EquipManager.h"

#include "base/MergeBy.h"
#include "engine/log.h"
#include "rules/garage/EquipForging.h"
#include "rules/garage/EquipRules.h"
#include "state/garage/items/ItemManager.h"
#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"
#include "ui/language/StringMessageLoc.h"

#include <algorithm>
#include <functional>
#include <tuple>
#include <utility>

namespace {

// Compared from left to right: five stars at rank 0 beat four stars at rank 9, and levels matter
// only between equal stars and ranks.
auto GradeOf(const EquipManager::Equip& equip) {
  return std::tuple(GetMetaData<StdEquip>(equip.EquipStdID)->equip_star, equip.Rank, equip.Level);
}

void BestFirst(std::vector<EquipManager::Equip>& equips) {
  // Equal grades are ordered by equip_sort, the higher first. The sort is stable, so weapons that
  // tie there too stay in the order of their arrival.
  std::ranges::stable_sort(equips, std::greater(), [](const EquipManager::Equip& equip) {
    return std::pair(GradeOf(equip), GetMetaData<StdEquip>(equip.EquipStdID)->equip_sort);
  });
}

// Servers may list slots without a skill, too.
EquipManager::Equip WithoutEmptySlots(EquipManager::Equip equip) {
  std::erase_if(equip.Equipskill, [](const PROTO_VEHICLE::stEquipSkill& skill) { return !skill.EquipSkillStdID; });
  return equip;
}

}  // namespace

// The pointer leads into mEquipList, so it mustn't be kept across a message that adds or deletes
// weapons.
const EquipManager::Equip* EquipManager::GetEquip(std::string_view id) const {
  const auto found = std::ranges::find_if(mEquipList, [id](const Equip& equip) { return equip.EquipID == id; });
  return found == mEquipList.end() ? nullptr : &*found;
}

const EquipManager::Equip* EquipManager::GetEquipDataByEquipSlotId(std::uint32_t slot) const {
  const auto found = std::ranges::find(mEquipList, slot, &Equip::EquipSlotStdID);
  // Every stored weapon has slot 0, so without this check a search for slot 0 would return one of
  // them as mounted.
  return slot == 0 || found == mEquipList.end() ? nullptr : &*found;
}

std::vector<EquipManager::Equip> EquipManager::GetEquipList(const StdEquipSlot& slot, int vehicleRank) const {
  std::vector<Equip> spare;
  for (const Equip& equip : mEquipList)
    if (!equip.EquipSlotStdID && EquipFits(*GetMetaData<StdEquip>(equip.EquipStdID), slot, vehicleRank))
      spare.push_back(equip);
  BestFirst(spare);
  return spare;
}

std::vector<EquipManager::Equip> EquipManager::SourcesFor(const Equip& target) const {
  std::vector<Equip> sources;
  std::ranges::copy_if(mEquipList, std::back_inserter(sources),
                       [&target](const Equip& equip) { return CanTransfer(equip, target); });
  BestFirst(sources);
  return sources;
}

bool EquipManager::CanRaise(const StdEquipSlot& slot, int vehicleRank) const {
  const Equip* mounted = GetEquipDataByEquipSlotId(std::uint32_t(slot.id));
  if (!mounted) return false;
  // The next step may raise just the level, which doesn't count here. As long as there is a step,
  // the next version isn't considered.
  if (const auto step = NextStep(*mounted)) return step->rank != mounted->Rank && ItemManager::CanPay(step->price);
  const auto version = NextVersion(*mounted);
  // The next version has a table row of its own, so it has to be checked against the slot and the
  // vehicle's rank again.
  return version && EquipFits(*GetMetaData<StdEquip>(version->kind), slot, vehicleRank) &&
         ItemManager::CanPay(version->price.value_or(Items()));
}

bool EquipManager::IsBetter(const Equip& equip, const Equip& other) { return GradeOf(equip) > GradeOf(other); }

bool EquipManager::IsFixed(const StdEquipSlot& slot) {
  constexpr std::string_view kFixed = "1";
  // The ID of a slot starts with that of its vehicle, followed by two digits: slot 120304 belongs
  // to vehicle 1203.
  const auto* vehicle = GetMetaData<StdVehicle>(slot.id / 100);
  return slot.replacement_hiding == kFixed || (vehicle && vehicle->replacement_hiding == kFixed);
}

bool EquipManager::HasBetter(const StdEquipSlot& slot, int vehicleRank) const {
  if (IsFixed(slot)) return false;
  const Equip* mounted = GetEquipDataByEquipSlotId(std::uint32_t(slot.id));
  return mounted && std::ranges::any_of(mEquipList, [&](const Equip& equip) {
           // Weapons mounted elsewhere don't count, even if they are better. An empty slot has
           // nothing to compare with and gives false.
           return !equip.EquipSlotStdID && IsBetter(equip, *mounted) &&
                  EquipFits(*GetMetaData<StdEquip>(equip.EquipStdID), slot, vehicleRank);
         });
}

bool EquipManager::EquipIsNeedItem(const Equip& equip, std::uint32_t itemId) {
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  // At the highest rank there is no next one to pay for.
  if (!row || int(equip.Rank) >= row->rank_max) return false;
  const auto price = PriceOf(EquipRankUpCost(*row, int(equip.Rank)), kWholeShare, int(row->expend_stuff_ratio));
  return price && std::ranges::any_of(*price, [itemId](const ItemCount& one) {
           return std::uint32_t(one.id) == itemId && ItemManager::GetItemCountOnly(itemId) < one.count;
         });
}

// The former weapon moves to the storage by getting slot 0. A placed weapon that is itself in the
// storage frees nothing, or else all stored weapons would match it.
void EquipManager::Clear(const Equip& placed) {
  for (Equip& other : mEquipList)
    if (placed.EquipSlotStdID && other.EquipSlotStdID == placed.EquipSlotStdID) other.EquipSlotStdID = 0;
}

std::string EquipManager::Forged() const {
  const Equip* equip = GetEquip(mForged.equip_id);
  const auto* place = equip ? EquipForging::PlaceOf(*equip, mForged.slot_index) : nullptr;
  // The results can be chosen only while the place is still as it was before the forging. Once it
  // differs, or if its former state is unknown, nothing is offered.
  if (!place || !mForged.from || !EquipForging::SameForged(*mForged.from, *place)) return {};
  return LParsed(GetMetaData<StdEquip>(equip->EquipStdID)->name);
}

void EquipManager::AddEquip(const Equip& equip) {
  // This comes before the slot is emptied, so a weapon that arrives twice removes nothing.
  if (GetEquip(equip.EquipID)) return;
  if (!GetMetaData<StdEquip>(equip.EquipStdID))
    return engine::LogWarning("weapon {0} is newer than this game", equip.EquipStdID);
  std::erase_if(mEquipList, [&equip](const Equip& other) {
    return equip.EquipSlotStdID && other.EquipSlotStdID == equip.EquipSlotStdID;
  });
  mEquipList.push_back(WithoutEmptySlots(equip));
}

void EquipManager::UpdateEquip(const Equip& equip) {
  const auto own = std::ranges::find_if(mEquipList, [&](const Equip& one) { return one.EquipID == equip.EquipID; });
  if (own == mEquipList.end() || !GetMetaData<StdEquip>(equip.EquipStdID)) return;
  // The slot has to be freed before the new data is stored; afterwards this would also clear the
  // slot of the updated weapon. It changes no element's position, so the iterator stays valid.
  Clear(equip);
  // Taken out before the assignment overwrites it: the forged places in the update are dropped and
  // the known ones kept.
  auto forged = std::move(own->EquipForge);  // has messages of its own
  *own = WithoutEmptySlots(equip);
  own->EquipForge = std::move(forged);
}

void EquipManager::UpdateEquipForge(const PROTO_EQUIP_FORGE::TSM_UPDATE_EQUIP_FORGE& changed) {
  using Place = EquipForging::Place;
  for (Equip& equip : mEquipList) {
    if (equip.EquipID != changed.equip_id) continue;
    // Only the places in the message change; the others stay. Sorting afterwards keeps them in
    // slot order whatever order the message had.
    for (const Place& place : changed.forge_list) MergeBy(equip.EquipForge, place, &Place::SlotIndex);
    std::ranges::sort(equip.EquipForge, {}, &Place::SlotIndex);
  }
}

// Not every server says what the place was like. It can't have changed since then.
void EquipManager::ReceiveForged(const PROTO_EQUIP_FORGE::TSM_LEVEL_FORGE_RES_LIST& rolled) {
  mForged = rolled;
  const Equip* equip = GetEquip(rolled.equip_id);
  const auto* place = equip ? EquipForging::PlaceOf(*equip, rolled.slot_index) : nullptr;
  // Forged needs the former state for its comparison, so the current place is copied when the
  // server leaves it out. If the weapon or place isn't known, it stays empty and Forged returns an
  // empty name.
  if (!mForged.from && place) mForged.from.Make() = *place;
}

void EquipManager::DelEquip(std::string_view id) {
  std::erase_if(mEquipList, [id](const Equip& equip) { return equip.EquipID == id; });
}
