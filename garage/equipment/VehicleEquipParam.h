#pragma once

#include "garage/properties/PropertyChanges.h"
#include "garage/vehicles/AVehicle.h"

#include <memory>
#include <optional>
#include <vector>

// Which weapon the garage's panels are about: whatever is mounted in this place.
struct VehicleEquipParam {
  std::shared_ptr<AVehicle> vehicle;
  const StdEquipSlot* slot = nullptr;

  std::optional<PROTO_VEHICLE::stEquip> Mounted() const;
  bool IsHis() const;  // he may raise and change it: it is neither lent nor another player's
  // What this weapon does now, and what another one would do there.
  std::vector<PropertyChange> Changes(const PROTO_VEHICLE::stEquip& now, const PROTO_VEHICLE::stEquip& next) const;
};
