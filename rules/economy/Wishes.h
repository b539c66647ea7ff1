/*
 * Turns the numbered columns of a wish row into a list, and looks up for each drop the items that
 * it can bring. The order of the columns is kept.
 */
#pragma once

#include "tables/rows_lottery.h"
#include "tables/store.h"

#include <array>
#include <cstdint>
#include <string_view>
#include <utility>
#include <vector>

// Wishes for a draw of the shop, for the server that grants them and the screens that offer them.
struct WishDrop {
  std::int32_t id = 0;                // of StdShopLotteryWishExtract
  // A view owns no characters, so the text behind the row's column must outlive the drop.
  std::string_view name{};            // a text id
  std::vector<std::int64_t> items{};  // any one of these
};

inline std::vector<WishDrop> WishesOf(const StdShopLotteryWish& row) {
  const std::array<std::pair<std::int32_t, std::string_view>, 7> columns = {{{row.drop_id1, row.dropname_id1},
                                                                             {row.drop_id2, row.dropname_id2},
                                                                             {row.drop_id3, row.dropname_id3},
                                                                             {row.drop_id4, row.dropname_id4},
                                                                             {row.drop_id5, row.dropname_id5},
                                                                             {row.drop_id6, row.dropname_id6},
                                                                             {row.drop_id7, row.dropname_id7}}};
  std::vector<WishDrop> drops;
  for (const auto& [id, name] : columns) {
    // The first empty id ends the list: if drop_id3 is 0, columns 4 to 7 are not read.
    if (id < 1) break;
    WishDrop& drop = drops.emplace_back(WishDrop{.id = id, .name = name});
    // Without this row the wish stays in the list with no items, so users of the list must expect
    // an empty one.
    if (const auto* bring = GetMetaData<StdShopLotteryWishExtract>(id))
      for (const std::int64_t item : {bring->dropitem_id1, bring->dropitem_id2, bring->dropitem_id3})
        if (item > 0) drop.items.push_back(item);
  }
  return drops;
}
