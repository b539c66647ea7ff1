#pragma once

#include "protocol/PROTO_ITEMPACK.h"
#include "tables/rows_item.h"

// Whether an item turns into something else when the player gets or uses it. item_to_param1 says into what, and
// item_to_param2 is the id of that. False for a missing row.
inline bool TurnsInto(const StdItem* item) { return item && item->item_type == 3; }
inline bool TurnsInto(const StdItem* item, PROTO_ITEMPACK::ItemType kind) {
  return TurnsInto(item) && item->item_to_param1 == kind;
}
