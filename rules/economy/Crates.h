#pragma once

#include "rules/economy/Prices.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The content of boxes that players open (StdItem), for the server that draws it and for the screens that show it.

enum class BoxKind : std::int32_t { None, Random = 1, Choice = 2 };  // StdItem::item_to_param1
BoxKind KindOfBox(const StdItem* item);                              // None also for a missing row

// The most boxes or other items that can be used with one request, or bought where they are missing.
constexpr std::uint32_t kLargestUse = 9'999;

// One entry of each kind in `must`, then `drawn` times one of the kinds in `random`. A kind that is listed several
// times is drawn more often.
struct CrateContents {
  std::vector<int> must, random;
  int drawn = 0;
  std::map<int, Items> entries;  // of each kind
  Items all;                     // the same in the order of the table
};
std::optional<CrateContents> ContentsOf(std::int64_t dropGroup);  // a row of StdDropGroup; nothing when there is none

// The odds that one crate holds this entry. They need no table: they follow from the contents.
struct CrateChance {
  ItemCount item;
  double share = 0;  // 1: always
};
std::vector<CrateChance> OddsOf(const CrateContents& crate);
// The name under which the game asks for a random box's odds, and the row of StdDropGroup in such a name.
std::string OddsNameOf(const StdItem& box);
std::optional<std::int64_t> CrateOfOdds(std::string_view name);

// Where each of them comes: what all rows of StdDrop with this `drop_id` hold.
Items WholeDrop(std::int64_t drop);

// Of these the player chooses: a row of StdChooseBox. TCM_ITEM_USE names them by their places, from 0 on.
struct BoxOfChoice {
  int count = 0;  // so many
  Items offered;
};
std::optional<BoxOfChoice> ChoicesOf(std::int64_t chooseBox);
