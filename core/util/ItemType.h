#pragma once

#include "rules/economy/ItemKind.h"

#include <string_view>

// What an item is. False for a missing row. More questions are in rules/economy/ItemKind.h.
namespace GameUtil {

inline bool IsVehicleType(const StdItem* item) { return TurnsInto(item, PROTO_ITEMPACK::ItemType_Vehicle); }
inline bool IsPaintType(const StdItem* item) { return TurnsInto(item, PROTO_ITEMPACK::ItemType_Painting); }

// ---- Nothing in the game calls what follows.
// Commanders, and items of a fourth type, which no table uses today.
inline bool IsMemberType(const StdItem* item) {
  return item && (item->item_type == 4 || item->item_to_param1 == PROTO_ITEMPACK::ItemType_Commander);
}

}  // namespace GameUtil

namespace UICommonUtil {

// The colour in which names of this quality are written, as text mark-up has it: "[ff9900]…[-]".
constexpr std::string_view Quality16Color(int quality) {
  constexpr std::string_view kColors[] = {"ffffff", "00ff00", "3caafa", "c855ff", "ff9900"};  // from 1 on
  return kColors[quality >= 1 && quality <= 5 ? quality - 1 : 0];
}

}  // namespace UICommonUtil
