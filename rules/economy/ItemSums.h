#pragma once

#include "rules/economy/Prices.h"

#include <algorithm>

// The sum of several prices or refunds. `Summed` does it for an existing list.

// Each item occurs once in the sum; missing rows add nothing.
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

// All of it, multiplied.
inline Items Times(Items items, std::int64_t times) {
  for (ItemCount& one : items) one.count *= times;
  return items;
}
