/*
 * Finds the weapon that is mounted in the chosen slot and compares two weapons as if each was
 * mounted there. The comparison works on copies of the vehicle's setup.
 */
#include "garage/equipment/VehicleEquipParam.h"

#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

using PROTO_VEHICLE::stEquip;

std::optional<stEquip> VehicleEquipParam::Mounted() const {
  if (!vehicle || !slot) return std::nullopt;
  const std::vector<stEquip> mounted = vehicle->Setup().All<stEquip>();
  const auto found = std::ranges::find(mounted, std::uint32_t(slot->id), &stEquip::EquipSlotStdID);
  return found == mounted.end() ? std::nullopt : std::optional(*found);
}

bool VehicleEquipParam::IsHis() const {
  constexpr int kLent = 6;  // StdVehicle::have_type
  const auto equip = Mounted();
  // A mounted weapon implies that the vehicle is set, so the later tests may dereference it.
  return equip && !equip->EquipID.empty() && vehicle->IsOwn() && !vehicle->SharedSetup && vehicle->VehicleData()->have_type != kLent;
}

std::vector<PropertyChange> VehicleEquipParam::Changes(const stEquip& now, const stEquip& next) const {
  const auto with = [this](stEquip equip) {
    VehicleSetup setup = vehicle->Setup();
    equip.EquipSlotStdID = std::uint32_t(slot->id);
    // Replaces all weapons of the copy by this one, so that the others don't enter the comparison.
    setup.All<stEquip>() = {equip};
    return setup;
  };
  return PropertyChanges(with(now), with(next), PropertyShowInUI::SHOW_EQUIP);
}
