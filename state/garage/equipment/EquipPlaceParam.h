#pragma once

#include "state/garage/equipment/EquipManager.h"

#include <string>

// One of the player's weapons, by its ID, and one of its slots for skills or forged attributes.
struct EquipPlaceParam {
  std::string equip;
  std::uint32_t place = 0;

  const EquipManager::Equip* Equip() const { return EquipManager::Ins().GetEquip(equip); }  // null: it no longer exists
};
