#pragma once

#include "tables/ids.h"
#include "tables/rows_equip.h"
#include "tables/store.h"

#include <vector>

// A vehicle's places for weapons, armour and advance parts, by their numbers.
inline std::vector<const StdEquipSlot*> SlotsOf(std::int64_t vehicle) {
  constexpr int kMost = 19;
  std::vector<const StdEquipSlot*> slots;
  for (int number = 0; number <= kMost; ++number)
    if (const auto* slot = GetMetaData<StdEquipSlot>(VehicleSlot(vehicle, number))) slots.push_back(slot);
  return slots;
}
