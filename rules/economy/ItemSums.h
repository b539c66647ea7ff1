#pragma once

#include "rules/economy/Prices.h"

#include <algorithm>

// What is paid or given back for several things at once. `Summed` does it for a list that is there already.

// Each item stands once in the sum; what has no row adds nothing.
inline void AddTo(Items& sum, const std::optional<Items>& more) {
  if (!more) return;
  for (const ItemCount& one : *more) {
    const auto same = std::ranges::find(sum, one.id, &ItemCount::id);
    if (same == sum.end())
      sum.push_back(one);
    else
      same->count += one.count;
  }
}

// All of it so many times.
inline Items Times(Items items, std::int64_t times) {
  for (ItemCount& one : items) one.count *= times;
  return items;
}
