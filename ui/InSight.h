#pragma once

#include "ui/UIWrapContentEx.h"

#include <algorithm>

// For CellList::Show: the list begins so that this entry is in sight, among its neighbours.
template <class Entries, class Entry> WrapReload InSight(const Entries& all, const Entry& entry) {
  const auto found = std::ranges::find(all, entry);
  return {.startIndex = found == std::ranges::end(all) ? 0 : std::max(0, int(found - std::ranges::begin(all)) - 2)};
}
