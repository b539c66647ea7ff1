#pragma once

#include "rules/economy/ItemKind.h"
#include "tables/store.h"

#include <cstdint>
#include <utility>

// The item that gives this vehicle for good; 0: there is none.
inline std::uint32_t VehicleItem(std::uint32_t vehicle) {
  for (const StdItem& item : GetMetaDataMap<StdItem>())
    if (TurnsInto(&item, PROTO_ITEMPACK::ItemType_Vehicle) && std::cmp_equal(item.item_to_param2, vehicle) &&
        item.item_to_param3 == 1)
      return std::uint32_t(item.id);
  return 0;
}
