#pragma once

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

// Puts a record into a list in which each id is unique: it replaces the old one, or is appended. Returns the one in the
// list.
//
//   MergeBy(mCards, card, &TCARD::cardname);
//
// Several at once: `for (auto& bag : news.list) MergeBy(mBags, std::move(bag), &TGiftInfo::ID);`
template <class T, class Id> T& MergeBy(std::vector<T>& list, T record, Id id) {
  const auto old = std::ranges::find(list, std::invoke(id, std::as_const(record)), id);
  if (old == list.end()) return list.emplace_back(std::move(record));
  return *old = std::move(record);
}
