/*
 * Gives weapons and advance parts in the storage one common interface, so that they can be listed
 * and broken down together. All copies the records from both managers, so an entry keeps its data
 * when they change. The accessors ask which of the two kinds the record holds.
 */
#include "state/garage/equipment/storage/StoredEquip.h"

#include "rules/garage/EquipRules.h"
#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/equipment/EquipManager.h"
#include "tables/rows_equip.h"

#include <algorithm>
#include <functional>
#include <tuple>

using PROTO_VEHICLE::stEquip;

// All equipment has a table row: the stores ignore anything else.
std::vector<StoredEquip> StoredEquip::All() {
  std::vector<StoredEquip> all;
  for (const stEquip& equip : EquipManager::Ins().mEquipList)
    if (!equip.EquipSlotStdID) all.push_back({equip});
  for (const AdvanceParts::Part& part : AdvencePartManager::Ins().mAdPartList)
    if (!part.AdvencePartSlotStdID) all.push_back({part});
  // The best first; equal grades are grouped by type.
  std::ranges::stable_sort(all, std::greater(), [](const StoredEquip& one) {
    // Type and ID are negated because the sort is descending: among equal grades type 2 comes
    // before type 5, and lower IDs come first.
    return std::tuple(one.Row().equip_star, one.Rank(), one.Level(), -one.Row().Type, -one.Row().equip_id);
  });
  return all;
}

const std::string& StoredEquip::Id() const {
  const auto* equip = std::get_if<stEquip>(&record);
  return equip ? equip->EquipID : std::get<AdvanceParts::Part>(record).AdvencePartID;
}

const StdEquip& StoredEquip::Row() const {
  const auto* equip = std::get_if<stEquip>(&record);
  return *GetMetaData<StdEquip>(equip ? equip->EquipStdID : std::get<AdvanceParts::Part>(record).AdvencePartStdID);
}

int StoredEquip::Rank() const {
  const auto* equip = std::get_if<stEquip>(&record);
  return int(equip ? equip->Rank : std::get<AdvanceParts::Part>(record).Rank);
}

int StoredEquip::Level() const {
  const auto* equip = std::get_if<stEquip>(&record);
  // Since parts count as level 1, a weapon of level 3 comes before a part with the same stars and
  // rank.
  return equip ? int(equip->Level) : 1;
}

std::optional<Items> StoredEquip::Returns(int plan) const { return BreakReturns(Row(), Rank(), Level(), plan); }
