/*
 * Keeps the player's weapons in one vector and answers questions about it. The two pointer lookups
 * point into that vector, so adding or deleting a weapon makes earlier results invalid, while the
 * list queries return copies. AddEquip and UpdateEquip turn away weapons without a table row,
 * which is why sorting and fitting dereference the row without a test.
 */
#include "garage/equipment/EquipManager.h"

#include "engine/log.h"
#include "garage/items/ItemManager.h"
#include "rules/garage/EquipRules.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <algorithm>
#include <functional>
#include <tuple>

namespace {

// Compares stars first, then rank, then level: five stars at rank 1 come before four stars at rank
// 5. Equal weapons stay in their order of arrival, because the sort is stable.
void BestFirst(std::vector<EquipManager::Equip>& equips) {
  std::ranges::stable_sort(equips, std::greater(), [](const EquipManager::Equip& equip) {
    return std::tuple(GetMetaData<StdEquip>(equip.EquipStdID)->equip_star, equip.Rank, equip.Level);
  });
}

}  // namespace

const EquipManager::Equip* EquipManager::GetEquip(std::string_view id) const {
  const auto found = std::ranges::find_if(mEquipList, [id](const Equip& equip) { return equip.EquipID == id; });
  return found == mEquipList.end() ? nullptr : &*found;
}

// Slot 0 marks a weapon in storage, so asking for it gives null and not the first stored weapon.
const EquipManager::Equip* EquipManager::GetEquipDataByEquipSlotId(std::uint32_t slot) const {
  const auto found = std::ranges::find(mEquipList, slot, &Equip::EquipSlotStdID);
  return slot == 0 || found == mEquipList.end() ? nullptr : &*found;
}

std::vector<EquipManager::Equip> EquipManager::GetEquipList(const StdEquipSlot& slot) const {
  constexpr int kHighestRank = 5;
  std::vector<Equip> spare;
  for (const Equip& equip : mEquipList)
    if (!equip.EquipSlotStdID && EquipFits(*GetMetaData<StdEquip>(equip.EquipStdID), slot, kHighestRank))
      spare.push_back(equip);
  BestFirst(spare);
  return spare;
}

std::vector<EquipManager::Equip> EquipManager::SourcesFor(const Equip& target) const {
  std::vector<Equip> sources;
  std::ranges::copy_if(mEquipList, std::back_inserter(sources),
                       [&target](const Equip& equip) { return CanHandOver(equip, target); });
  BestFirst(sources);
  return sources;
}

// The next step may be a mere level, which leaves the rank as it is; such a step doesn't count
// here, even if he can pay it.
bool EquipManager::EquipCanUpgrad(const Equip& equip) {
  const auto step = NextStep(equip);
  return step && step->rank != equip.Rank && ItemManager::CanPay(step->price);
}

void EquipManager::Clear(const Equip& placed) {
  for (Equip& other : mEquipList)
    if (placed.EquipSlotStdID && other.EquipSlotStdID == placed.EquipSlotStdID) other.EquipSlotStdID = 0;
}

void EquipManager::AddEquip(const Equip& equip) {
  if (GetEquip(equip.EquipID)) return;
  if (!GetMetaData<StdEquip>(equip.EquipStdID))
    return engine::LogWarning("weapon {0} is newer than this game", equip.EquipStdID);
  Clear(equip);
  mEquipList.push_back(equip);
}

void EquipManager::UpdateEquip(const Equip& equip) {
  const auto own = std::ranges::find_if(mEquipList, [&](const Equip& one) { return one.EquipID == equip.EquipID; });
  if (own == mEquipList.end() || !GetMetaData<StdEquip>(equip.EquipStdID)) return;
  // This may also reset the slot of the weapon itself; the assignment below restores it. The other
  // way round, the weapon would lose its place.
  Clear(equip);
  *own = equip;
}

void EquipManager::UpdateEquipForge(std::string_view id, const std::vector<PROTO_VEHICLE::stEquipForge>& forged) {
  for (Equip& equip : mEquipList)
    if (equip.EquipID == id) equip.EquipForge = forged;
}

void EquipManager::DelEquip(std::string_view id) {
  std::erase_if(mEquipList, [id](const Equip& equip) { return equip.EquipID == id; });
}
