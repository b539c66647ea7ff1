#pragma once

#include "core/state/LoginDatas.h"
#include "ui/language/StringMessageLoc.h"

#include <cstdint>
#include <set>

// The player's vehicles.
struct VehicleDatas : LoginDatas<VehicleDatas> {
  std::set<std::int32_t> owned;         // ids of StdVehicle
  std::set<std::uint32_t> neededItems;  // with which those that go into battle can still be improved

  bool IsOwnVehicleById(std::int32_t id) const { return owned.contains(id); }
  // Marks the item for the player. Only the Chinese edition has these marks.
  bool CheckAllBattleVehicleIsneedItem(std::uint32_t item) const {
    return StringMessageLoc::GameLanguage() == SystemLanguage::ChineseSimplified && neededItems.contains(item);
  }
};
