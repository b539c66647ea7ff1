#pragma once

#include "garage/properties/PropertyChanges.h"
#include "garage/vehicles/AVehicle.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

// Which weapon screens are about: whatever is mounted in this place, or one from the storage as if it was mounted
// there.
struct VehicleEquipParam {
  std::shared_ptr<AVehicle> vehicle;
  const StdEquipSlot* slot = nullptr;
  std::string spare{};  // the id of one from the storage

  static VehicleEquipParam OfSpare(
      const PROTO_VEHICLE::stEquip& equip);  // where it would fit, best on a vehicle of theirs

  std::optional<PROTO_VEHICLE::stEquip> Mounted() const;
  bool IsOwn() const;  // they may raise and change it: it is neither lent nor another player's
  // What this weapon does now, and what another one would do there.
  std::vector<PropertyChange> Changes(const PROTO_VEHICLE::stEquip& now, const PROTO_VEHICLE::stEquip& next) const;
};
