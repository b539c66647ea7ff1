#pragma once

#include "engine/ui/scroll/scroll_view.h"
#include "ui/lists/UIWrapContentEx.h"

#include <algorithm>
#include <ranges>

// For CellList::Show: scrolls so that this entry is visible, among its neighbours.
template <class Entries, class Entry> WrapReload InSight(const Entries& all, const Entry& entry) {
  constexpr auto kSeenAtOnce = 4;  // by the narrowest screen
  const auto place = std::ranges::find(all, entry) - std::ranges::begin(all);
  return {.startIndex = place < kSeenAtOnce || place == std::ranges::ssize(all) ? 0 : int(place) - 2};
}

// Scrolls a list that is there already to an entry which code has chosen, unless the player sees that one anyway.
inline void BringIntoSight(const Ref<UIWrapContentEx>& list, std::ptrdiff_t index) {
  const Ref<engine::ScrollView> view = list ? list->scroll() : nullptr;
  if (!view || index < 0 || index >= list->Count()) return;
  const auto along = [&list](engine::Vec2 v) { return list->sideways ? v.x : v.y; };
  const float room = along(view->View()->size), cell = along(list->CellSize());
  const float place = list->itemSize() * float(index / list->perLine), from = along(view->Offset());
  if (room < cell || (place >= from && place + cell <= from + room)) return;
  const float middle = place + (cell - room) / 2;
  view->SetOffset(list->sideways ? engine::Vec2{middle, 0} : engine::Vec2{0, middle});
}
