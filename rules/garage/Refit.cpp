/*
 * Moves weapons to another vehicle in two passes over one list of free slots: first those that fit
 * as they are, then guns that are swapped for a slot's initial weapon.
 */
#include "rules/garage/Refit.h"

#include "rules/garage/EquipRules.h"
#include "rules/growth/VehicleSlots.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <algorithm>

using PROTO_VEHICLE::stEquip;

namespace {

// The version of a weapon with this number of stars, or its last version.
std::uint32_t VersionOf(stEquip equip, int stars) {
  // The weapon passed in must have a row in StdEquip; Refitted checks that before it calls.
  while (GetMetaData<StdEquip>(equip.EquipStdID)->equip_star < stars) {
    const auto next = NextVersion(equip);
    if (!next) break;
    equip.EquipStdID = next->kind;
  }
  return equip.EquipStdID;
}

}  // namespace

std::vector<stEquip> Refitted(std::span<const stEquip> equips, std::uint32_t vehicle, int rank) {
  std::vector<const StdEquipSlot*> free = SlotsOf(vehicle);
  std::erase_if(free, [rank](const StdEquipSlot* slot) { return slot->unlock_rank > rank; });
  const auto take = [&free](const auto& fits) -> const StdEquipSlot* {
    const auto found = std::ranges::find_if(free, [&](const StdEquipSlot* slot) { return fits(*slot); });
    if (found == free.end()) return nullptr;
    const StdEquipSlot* slot = *found;
    // A slot leaves the list once it is taken, so that no two weapons share it.
    free.erase(found);
    return slot;
  };
  std::vector<stEquip> refitted(equips.begin(), equips.end());
  for (stEquip& equip : refitted) {
    const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
    const auto* slot = row ? take([&](const StdEquipSlot& one) { return EquipFits(*row, one, rank); }) : nullptr;
    equip.EquipSlotStdID = slot ? std::uint32_t(slot->id) : 0;
  }
  // This waits for the first pass to end, or a swapped gun could take the slot of a weapon that
  // fits.
  for (stEquip& equip : refitted) {
    const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
    if (equip.EquipSlotStdID || !row) continue;
    const auto* slot = take([&](const StdEquipSlot& one) {
      return one.equip_weapontype == row->Type && GetMetaData<StdEquip>(one.init_weapon_id);
    });
    if (!slot) continue;
    equip.EquipSlotStdID = std::uint32_t(slot->id);
    equip.EquipStdID = std::uint32_t(slot->init_weapon_id);
    // Climbs from the id set just above, while row is still the old weapon: if that had 3 stars
    // and the initial one has 1, it goes up until 3 or the last version.
    equip.EquipStdID = VersionOf(equip, row->equip_star);
  }
  return refitted;
}
