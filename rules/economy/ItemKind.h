#pragma once

#include "base/Enum.h"
#include "protocol/PROTO_ITEMPACK.h"
#include "tables/rows_item.h"

// What an item is: StdItem::item_type.
enum class EStdItemType : std::int32_t {
  Material = 1,
  TreasureBox,  // the player opens it (rules/economy/Crates.h)
  Transition,   // turns into something else
};
inline bool IsOfType(const StdItem* item, EStdItemType type) { return item && item->item_type == Num(type); }

// Whether an item turns into something else when the player gets or uses it. item_to_param1 says into what, and
// item_to_param2 is the id of that. False for a missing row.
inline bool TurnsInto(const StdItem* item) { return IsOfType(item, EStdItemType::Transition); }
inline bool TurnsInto(const StdItem* item, PROTO_ITEMPACK::ItemType kind) {
  return TurnsInto(item) && item->item_to_param1 == kind;
}
