#pragma once

#include "rules/economy/Prices.h"
#include "tables/rows_item.h"
#include "tables/store.h"

#include <algorithm>
#include <functional>

// By quality, for lists of what the player gets back.
inline Items BestFirst(Items items) {
  std::ranges::stable_sort(items, std::greater(), [](const ItemCount& one) {
    const auto* item = GetMetaData<StdItem>(one.id);
    return item ? item->item_quality : 0;
  });
  return items;
}
