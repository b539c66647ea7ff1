/*
 * Finds the weapon that a screen is about and works out what another one in its place would
 * change. OfSpare picks a vehicle and slot for a stored weapon, Mounted fetches the current
 * record, and Changes compares two weapons in that slot. An ID in spare decides the source: with
 * it the record comes from the player's list, without it from the vehicle's setup.
 */
#include "state/garage/equipment/VehicleEquipParam.h"

#include "rules/garage/EquipRules.h"
#include "state/garage/equipment/EquipManager.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"
#include "tables/store.h"

#include <algorithm>
#include <map>

using PROTO_VEHICLE::stEquip;

VehicleEquipParam VehicleEquipParam::OfSpare(const stEquip& equip) {
  const auto* row = GetMetaData<StdEquip>(equip.EquipStdID);
  const StdEquipSlot *best = nullptr, *any = nullptr;
  // The first fitting slot on one of the player's vehicles wins and ends the search. Failing that,
  // the first fitting slot on another vehicle is used.
  for (const StdEquipSlot& slot : GetMetaDataMap<StdEquipSlot>()) {
    // Remembered before the fit is checked, since this is the fallback for weapons that fit
    // nowhere.
    if (!any && GetMetaData<StdVehicle>(slot.vehicle_id)) any = &slot;
    if (!row || !EquipFits(*row, slot, kAnyVehicleRank)) continue;
    if (!best) best = &slot;
    if (!VehicleDatas::Ins().IsOwnVehicleById(slot.vehicle_id)) continue;
    best = &slot;
    break;
  }
  // Players may have weapons that no vehicle can carry, and look at them before they break them down.
  if (!best && !equip.EquipID.empty()) best = any;
  if (!best) return {};
  return {VehicleDatas::Ins().Of(std::uint32_t(best->vehicle_id)), best, equip.EquipID};
}

std::optional<stEquip> VehicleEquipParam::Mounted() const {
  if (!vehicle || !slot) return std::nullopt;
  // A spare weapon isn't in the vehicle's setup. If it has been deleted in the meantime, there is
  // no result, rather than the weapon mounted in the slot.
  if (!spare.empty()) {
    const stEquip* own = EquipManager::Ins().GetEquip(spare);
    return own ? std::optional(*own) : std::nullopt;
  }
  const std::vector<stEquip> mounted = vehicle->Setup().All<stEquip>();
  const auto found = std::ranges::find(mounted, std::uint32_t(slot->id), &stEquip::EquipSlotStdID);
  return found == mounted.end() ? std::nullopt : std::optional(*found);
}

bool VehicleEquipParam::IsOwn() const {
  const auto shown = Mounted();
  if (shown && !spare.empty()) return true;
  // A mounted weapon without an ID isn't the player's, and the vehicle itself must allow changes
  // too.
  return shown && !shown->EquipID.empty() && MayBeChanged(*vehicle);
}

// For equipment that improves other weapons, and has no values of its own.
static std::vector<PropertyChange> ImprovementChanges(const stEquip& now, const stEquip& next) {
  std::map<std::uint32_t, PropertyChange> both;
  // Both weapons fill the same map, each its own side, so an improvement that only one of them has
  // still gets a row.
  const auto put = [&both](const stEquip& equip, float PropertyChange::* side) {
    for (const FightShare& share : ImprovementsOf(equip))
      if (const auto* row = GetMetaData<StdPropShow>(share.id))
        both.try_emplace(share.id, PropertyChange{row}).first->second.*side =
            PropShowProperty(*row, float(share.value * double(row->Conversion))).PropValue();
  };
  put(now, &PropertyChange::now);
  put(next, &PropertyChange::next);
  std::vector<PropertyChange> changes;
  for (const auto& [word, change] : both) changes.push_back(change);
  return changes;
}

std::vector<PropertyChange> VehicleEquipParam::Changes(const stEquip& now, const stEquip& next) const {
  // This comes first because such equipment is compared by its own improvements and needs neither
  // vehicle nor slot.
  if (const auto* row = GetMetaData<StdEquip>(now.EquipStdID); row && ServesAllWeapons(*row))
    return ImprovementChanges(now, next);
  if (!vehicle || !slot) return {};
  // The vehicle with this equipment, but without its other weapons. Ammunition and instruments stay, as they improve
  // it.
  const auto with = [this](stEquip equip) {
    VehicleSetup setup = vehicle->Setup();
    std::vector<stEquip>& mounted = setup.All<stEquip>();
    std::erase_if(mounted, [](const stEquip& one) {
      const auto* row = GetMetaData<StdEquip>(one.EquipStdID);
      return !row || !ServesAllWeapons(*row);
    });
    // A stored weapon has slot 0, and the other one may come from elsewhere. Both are put in this
    // slot, so that the two setups differ only in the weapon.
    equip.EquipSlotStdID = std::uint32_t(slot->id);
    mounted.push_back(equip);
    return setup;
  };
  return PropertyChanges(with(now), with(next), PropertyShowInUI::SHOW_EQUIP);
}
