/*
 * Decides which upgrade a vehicle or a single slot can be marked with. ImprovementOf asks for the
 * vehicle's rank first and looks at the slots only if that gives nothing. It shares its slot check
 * with CanImprove; the check tests rights and rank, then asks the manager for that kind of slot.
 * The answers aren't stored, so users have to ask again after one of the ImprovementEvents.
 */
#include "state/garage/vehicles/Improvement.h"

#include "state/economy/CurrencyMessages.h"
#include "state/garage/advance/AdvencePartManager.h"
#include "state/garage/equipment/EquipManager.h"
#include "state/garage/items/ItemPackMessages.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "state/garage/vehicles/VehicleRights.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

namespace {

// EquipManager and AdvencePartManager have the same functions.
template <class Manager> bool Improves(const AVehicle& vehicle, const StdEquipSlot& slot, bool fromStorage) {
  // The storage is only searched if the mounted item can't be raised and the caller lets the
  // storage count.
  const Manager& all = Manager::Ins();
  return all.CanRaise(slot, vehicle.CurRank) || (fromStorage && all.HasBetter(slot, vehicle.CurRank));
}

bool Improves(const AVehicle& vehicle, const StdEquipSlot& slot, bool fromStorage) {
  // A slot with unlock_rank 4 is locked on a vehicle of rank 3 and open from rank 4 on.
  if (!MayBeChanged(vehicle) || slot.unlock_rank > vehicle.CurRank) return false;
  return (AdvanceParts::IsPlace(slot) ? Improves<AdvencePartManager> : Improves<EquipManager>)(vehicle, slot,
                                                                                               fromStorage);
}

}  // namespace

// Here the storage counts even outside the battle list. A slot can therefore be marked while
// ImprovementOf returns None for its vehicle.
bool CanImprove(const AVehicle& vehicle, const StdEquipSlot& slot) { return Improves(vehicle, slot, true); }

// Better equipment in the storage only counts for vehicles in the battle list. Otherwise one good gun would mark all
// vehicles.
Improvement ImprovementOf(const AVehicle& vehicle) {
  if (vehicle.VehicleRankLevIsUpgrade()) return Improvement::Rank;
  const auto improves = [&vehicle](const StdEquipSlot* slot) {
    return Improves(vehicle, *slot, vehicle.IsBattleList());
  };
  const bool gear =
      std::ranges::any_of(vehicle.EquipList(), improves) || std::ranges::any_of(vehicle.AdPartList(), improves);
  return gear ? Improvement::Gear : Improvement::None;
}

std::string SpriteOf(Improvement improvement) {
  // None gets the sprite of Rank as well, so callers must test for None before they show it.
  return improvement == Improvement::Gear ? "garage.better_gear" : "garage.higher_rank";
}

// The pointers lead to members of shared event objects. The caller listens to them but doesn't own
// them.
std::vector<VoidFunctionCallback*> ImprovementEvents() {
  return {&VehicleEvents::Ins().OnReceiveUpdateVehicleBasePart,
          &VehicleEvents::Ins().OnReceiveVehicleList,
          &EquipEvents::Ins().OnReceiveUpdateEquip,
          &EquipEvents::Ins().OnReceiveDelEquip,
          &AdvencePartEvents::Ins().OnReceiveUpdateAdvencePartEquip,
          &ItemPackEvents::Ins().changed,
          &CurrencyEvents::Ins().OnReceiveCurrencyupdate};
}
