/*
 * Turns the cells of table rows into values that features can use. Numbered columns are walked
 * until one is missing, and text cells are split and parsed part by part. Bad input doesn't throw
 * in the parsers' own steps: it becomes 0, is left out or gives nothing, depending on the
 * function.
 */
#include "tables/helpers.h"

#include "base/LocalTime.h"
#include "base/Number.h"
#include "base/Split.h"
#include "tables/dates.h"

namespace {

// "item{}" and 3 give "item3".
std::string Numbered(std::string_view column, int number) {
  std::string name(column);
  // The column must contain "{}": without it, find gives npos and replace throws
  // std::out_of_range.
  name.replace(name.find("{}"), 2, std::to_string(number));
  return name;
}

}  // namespace

std::vector<ItemCount> ReadPairs(const MetaDataBase& row, std::string_view idColumn, std::string_view countColumn,
                                 PairRule rule) {
  std::vector<ItemCount> pairs;
  for (int number = 1;; ++number) {
    const ColumnValue id = row.GetProperty(Numbered(idColumn, number));
    const std::int32_t* value = std::get_if<std::int32_t>(&id);
    // An id column that is missing or holds no int32_t ends the list under every rule.
    if (!value) return pairs;
    const ItemCount pair{*value, row.GetIntProperty(Numbered(countColumn, number))};
    const bool byId = rule == PairRule::StopAtEmptyId || rule == PairRule::SkipEmptyIds;
    const bool stops = rule == PairRule::StopAtEmptyId || rule == PairRule::StopAtEmptyPair;
    // With the pairs 5/0, 0/2, 7/3, StopAtEmptyId gives 5/0, StopAtEmptyPair gives none,
    // SkipEmptyIds gives 5/0 and 7/3, and SkipEmptyPairs gives 7/3.
    if (pair.id > 0 && (byId || pair.count > 0))
      pairs.push_back(pair);
    else if (stops)
      return pairs;
  }
}

std::array<float, 3> ReadVector(std::string_view text, char separator) {
  std::array<float, 3> vector{};
  std::size_t count = 0;
  ForEachPart(text, {&separator, 1}, [&](std::string_view part) {
    // Counting goes on past the third part, so that a fourth is noticed without being stored.
    if (count < vector.size()) vector[count] = ReadNumber<float>(part).value_or(0);
    ++count;
  });
  return count == vector.size() ? vector : std::array<float, 3>{};
}

std::vector<std::int32_t> ReadIds(std::string_view text, std::string_view separators) {
  std::vector<std::int32_t> ids;
  ForEachPart(text, separators, [&](std::string_view part) {
    if (const auto id = ReadNumber<std::int32_t>(Trimmed(part))) ids.push_back(*id);
  });
  return ids;
}

// Entries with fewer or more than two parts are left out; a part that is no number is 0.
std::vector<ItemCount> ReadItems(std::string_view text) {
  std::vector<ItemCount> items;
  ForEachPart(text, ",", [&](std::string_view entry) {
    std::vector<std::int32_t> numbers;
    ForEachPart(entry, "|",
                [&](std::string_view part) { numbers.push_back(ReadNumber<std::int32_t>(Trimmed(part)).value_or(0)); });
    // "2001|x" still has two numbers and is kept as 2001 with count 0.
    if (numbers.size() == 2) items.push_back({numbers[0], numbers[1]});
  });
  return items;
}

std::optional<std::int64_t> ReadDate(std::string_view text) {
  const auto date = ReadCalendarDate(text);
  return date ? std::optional(Clock::TimeOf(*date)) : std::nullopt;
}
