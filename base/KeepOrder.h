#pragma once

#include <algorithm>
#include <functional>
#include <iterator>
#include <vector>

// For lists whose order depends on what players do there, such as what is sold out: while the player looks at one, its
// entries stay where they are. `order` holds the IDs that were shown; clear it when the list is opened.
//
//   KeepOrder(offers, mOrder, &Offer::id);
template <class T, class Id, class F> void KeepOrder(std::vector<T>& list, std::vector<Id>& order, F id) {
  std::ranges::stable_sort(
      list, {}, [&](const T& one) { return std::ranges::find(order, std::invoke(id, one)) - order.begin(); });
  order.clear();
  std::ranges::transform(list, std::back_inserter(order), id);
}
