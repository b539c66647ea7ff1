#pragma once

#include "engine/engine.h"
#include "engine/ui/scroll/scroll_view.h"
#include "engine/ui/shown.h"
#include "ui/lists/UIWrapContentEx.h"

#include <algorithm>
#include <cmath>
#include <ranges>

// The number of whole entries for which the list's view has room.
inline int SeenAtOnce(const Ref<UIWrapContentEx>& list) {
  const Ref<engine::ScrollView> view = list ? list->scroll() : nullptr;
  if (!view || list->itemSize() <= 0) return 1;
  engine::Module<engine::WidgetLayer>().Arrange();  // a screen that has just been made has no width yet
  const engine::Vec2 room = view->View()->size + list->gap;
  return std::max(int((list->sideways ? room.x : room.y) / list->itemSize()), 1) * std::max(list->perLine, 1);
}

// For CellList::Show: scrolls so that this entry is visible, among its neighbours.
template <class Entries, class Entry>
WrapReload InSight(const Ref<UIWrapContentEx>& list, const Entries& all, const Entry& entry) {
  const int place = int(std::ranges::find(all, entry) - std::ranges::begin(all));
  constexpr int kBefore = 2;  // entries before it; every list shows more
  const bool fromStart = place < SeenAtOnce(list) || place == std::ranges::ssize(all);
  return {.startIndex = fromStart ? 0 : std::max(place - kBefore, 0)};
}

// Scrolls a list that is there already to an entry which code has chosen, unless the player sees that one anyway.
inline void BringIntoSight(const Ref<UIWrapContentEx>& list, std::ptrdiff_t index) {
  const Ref<engine::ScrollView> view = list ? list->scroll() : nullptr;
  if (!view || index < 0 || index >= list->Count()) return;
  const auto along = [&list](engine::Vec2 v) { return list->sideways ? v.x : v.y; };
  const float room = along(view->View()->size), cell = along(list->CellSize());
  const float place = list->itemSize() * float(index / list->perLine), from = along(view->Offset());
  if (room < cell || (place >= from && place + cell <= from + room)) return;
  // Near the middle: the view begins with a whole entry.
  const float start = std::ceil((place + (cell - room) / 2) / list->itemSize()) * list->itemSize();
  view->SetOffset(list->sideways ? engine::Vec2{start, 0} : engine::Vec2{0, start});
}
