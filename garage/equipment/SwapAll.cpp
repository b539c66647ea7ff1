/*
 * Walks through the vehicle's slots and collects a replace request wherever a spare weapon beats
 * the mounted one, or is beaten by it when the weakest are wanted. It sends nothing itself. Slots
 * that are fixed or empty bring no request.
 */
#include "garage/equipment/SwapAll.h"

#include "state/garage/equipment/EquipManager.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>

std::vector<PROTO_VEHICLE::TCM_REPLACE_EQUIP> SwapsOf(const AVehicle& vehicle, SwapAll way) {
  using Equip = EquipManager::Equip;
  const EquipManager& equips = EquipManager::Ins();
  std::vector<PROTO_VEHICLE::TCM_REPLACE_EQUIP> swaps;
  if (!MayBeChanged(vehicle)) return swaps;
  for (const StdEquipSlot* slot : vehicle.EquipList()) {
    if (EquipManager::IsFixed(*slot)) continue;
    const Equip* mounted = equips.GetEquipDataByEquipSlotId(std::uint32_t(slot->id));
    std::vector<Equip> spare = mounted ? equips.GetEquipList(*slot, vehicle.CurRank) : std::vector<Equip>();
    // The storage list doesn't know of requests collected so far. If two slots accept the same
    // spare weapon, the earlier slot gets it and the later one picks from the rest.
    std::erase_if(spare, [&swaps](const Equip& equip) {  // a weapon can only go into one slot
      return std::ranges::count(swaps, equip.EquipID, &PROTO_VEHICLE::TCM_REPLACE_EQUIP::EquipID) > 0;
    });
    const bool best = way == SwapAll::ForTheBest;
    // A gun that was made for this vehicle is useless elsewhere, so it stays.
    if (spare.empty() || (!best && GetMetaData<StdEquip>(mounted->EquipStdID)->extra_vehicleid_1)) continue;
    // Relies on the list being sorted from best to weakest.
    const Equip& pick = best ? spare.front() : spare.back();
    if (best ? EquipManager::IsBetter(pick, *mounted) : EquipManager::IsBetter(*mounted, pick))
      swaps.push_back({.VehicleStdID = std::uint32_t(vehicle.Id()),
                       .EquipSlotStdID = std::uint32_t(slot->id),
                       .EquipID = pick.EquipID});
  }
  return swaps;
}
