#pragma once

#include "tables/row_class.h"

#include <array>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

// What several features read from rows in the same way.

// Some of an item, by the id of its row in StdItem.
struct ItemCount {
  std::int64_t id = 0, count = 1;
  friend bool operator==(const ItemCount&, const ItemCount&) = default;
};

// Where a numbered list ends. Tables differ: the wrong rule shows rewards that aren't given, or hides some.
enum class PairRule : std::uint8_t {
  StopAtEmptyId,    // at the first id below 1
  StopAtEmptyPair,  // at the first id or count below 1
  SkipEmptyIds,     // at the last column; places with an id below 1 are left out, whatever their count
  SkipEmptyPairs,   // at the last column; places with an id or count below 1 are left out
};

// The pairs of numbered columns, from 1 on: `ReadPairs(*row, "itemid{}", "count{}", PairRule::SkipEmptyIds)`.
std::vector<ItemCount> ReadPairs(const MetaDataBase& row, std::string_view idColumn, std::string_view countColumn,
                                 PairRule rule);

// "x|y|z". Any other number of parts is the zero vector; a part that is no number is 0.
std::array<float, 3> ReadVector(std::string_view text, char separator = '|');

// "101,102|201": all numbers, with any separator. Parts that aren't numbers are left out.
std::vector<std::int32_t> ReadIds(std::string_view text, std::string_view separators = "|,");

// "2001|5,2003|10"
std::vector<ItemCount> ReadItems(std::string_view text);

// "2024-01-31 18:00:00" in this machine's time zone, as seconds since 1970 UTC. Nothing for any other text.
std::optional<std::int64_t> ReadDate(std::string_view text);

// A share in ten-thousandths, rounded down.
constexpr std::int64_t Share(std::int64_t amount, std::int64_t tenThousandths) {
  return amount * tenThousandths / 10000;
}
