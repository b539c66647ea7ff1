/*
 * Checks the learning items offered in a request and takes from them, in the given order, just as
 * many as the missing experience needs.
 */
#pragma once

#include "localserver/lobby/Player.h"
#include "localserver/lobby/Refused.h"
#include "rules/economy/ItemKind.h"
#include "rules/lobby/Errors.h"
#include "tables/rows_item.h"
#include "tables/store.h"

namespace localserver {

// The learning items that a player offers, reduced to the number needed, and their experience.
struct Lessons {
  Items price;
  std::int64_t exp = 0;

  template <class Offers> Lessons(const Offers& offers, PROTO_ITEMPACK::ItemType teaches, std::int64_t missing) {
    for (const auto& offered : offers) {
      const auto* item = GetMetaData<StdItem>(offered.ItemID);
      if (!IsOfType(item, EStdItemType::Material) || item->item_to_param1 != teaches || item->item_to_param2 <= 0)
        throw Refused(eRoom_NotForSale);
      // Rounds up: with 250 missing and items worth 100, three are wanted. If only two were
      // offered, 50 are still missing, and of a next item worth 20 three are wanted.
      const std::int64_t worth = item->item_to_param2,
                         wanted = std::max<std::int64_t>(0, (missing - exp + worth - 1) / worth);
      const std::int64_t count = std::min<std::int64_t>(offered.ItemCount, wanted);
      exp += count * worth;
      if (count) price.push_back({item->id, count});
    }
    if (price.empty()) throw Refused(eRoom_ItemNotEnough);
  }
};

}  // namespace localserver
