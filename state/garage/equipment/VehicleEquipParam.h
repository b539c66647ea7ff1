#pragma once

#include "state/garage/properties/PropertyChanges.h"
#include "state/garage/vehicles/AVehicle.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

// The weapon that a screen is about: the one that is mounted in this slot, or one from the storage as if it were
// mounted there.
struct VehicleEquipParam {
  std::shared_ptr<AVehicle> vehicle;
  const StdEquipSlot* slot = nullptr;
  std::string spare{};  // ID of a weapon from the storage

  // A slot that the weapon fits, preferably on one of the player's vehicles. Without a vehicle if nothing carries it
  // and the player hasn't got it.
  static VehicleEquipParam OfSpare(const PROTO_VEHICLE::stEquip& equip);

  std::optional<PROTO_VEHICLE::stEquip> Mounted() const;
  bool IsOwn() const;  // the player may change it: it is neither lent nor another player's
  // The effects of the current weapon, and of another one in its place.
  std::vector<PropertyChange> Changes(const PROTO_VEHICLE::stEquip& now, const PROTO_VEHICLE::stEquip& next) const;
};
