#pragma once

#include "ui/lists/UIWrapContentEx.h"

#include <algorithm>
#include <ranges>

// For CellList::Show: scrolls so that this entry is visible, among its neighbours.
template <class Entries, class Entry> WrapReload InSight(const Entries& all, const Entry& entry) {
  constexpr auto kSeenAtOnce = 4;  // by the narrowest screen
  const auto place = std::ranges::find(all, entry) - std::ranges::begin(all);
  return {.startIndex = place < kSeenAtOnce || place == std::ranges::ssize(all) ? 0 : int(place) - 2};
}
