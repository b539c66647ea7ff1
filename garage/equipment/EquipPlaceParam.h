#pragma once

#include "garage/equipment/EquipManager.h"

#include <string>

// Which of the player's weapons a screen is about, by its id, and which of its places for skills or forged attributes.
struct EquipPlaceParam {
  std::string equip;
  std::uint32_t place = 0;

  const EquipManager::Equip* Equip() const { return EquipManager::Ins().GetEquip(equip); }  // null: it no longer exists
};
