/*
 * Finds the part that the panel's slot holds in the vehicle's own setup, not in the player's list
 * of parts, and tells whether the player may change it.
 */
#include "state/garage/advance/AdvancePartParam.h"

#include "state/garage/vehicles/VehicleRights.h"
#include "tables/rows_equip.h"
#include "tables/rows_vehicle.h"

#include <algorithm>

std::optional<AdvanceParts::Part> AdvancePartParam::Mounted() const {
  if (!vehicle || !slot) return std::nullopt;
  const std::vector<AdvanceParts::Part> mounted = vehicle->Setup().All<AdvanceParts::Part>();
  const auto found = std::ranges::find(mounted, std::uint32_t(slot->id), &AdvanceParts::Part::AdvencePartSlotStdID);
  // Returned as a copy, since `mounted` ends with this call.
  return found == mounted.end() ? std::nullopt : std::optional(*found);
}

bool AdvancePartParam::IsOwn() const { return vehicle && MayBeChanged(*vehicle); }
