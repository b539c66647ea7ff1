/*
 * Gives the contest's players their places from their points, finds the reward bracket of a place,
 * and reads the contest's other rewards and items from the tables.
 */
#include "rules/activities/PageantPlaces.h"

#include "tables/row_names.h"
#include "tables/rows_activity.h"
#include "tables/rows_general.h"
#include "tables/store.h"

#include <algorithm>
#include <utility>

std::vector<std::uint32_t> PageantPlaces(std::span<const std::uint32_t> points) {
  std::vector<const StdPageant*> brackets;
  for (const StdPageant& row : GetMetaDataMap<StdPageant>()) brackets.push_back(&row);
  // The search below takes the first bracket that the points suffice for, which is the best one
  // only in this order.
  std::ranges::sort(brackets, {}, &StdPageant::tallranking);
  std::vector<std::uint32_t> places;
  std::uint32_t last = 0;
  // With brackets that start at places 1, 2 and 4 and ask for 100, 50 and 10 points, players with
  // 60, 55, 20 and 5 get 2, 3, 4 and 0.
  for (const std::uint32_t one : points) {
    const auto bracket = std::ranges::find_if(
        brackets, [one](const StdPageant* row) { return std::cmp_greater_equal(one, row->Forintegral); });
    if (bracket != brackets.end()) last = std::max(last + 1, std::uint32_t((*bracket)->tallranking));
    places.push_back(bracket == brackets.end() ? 0 : last);
  }
  return places;
}

// A place that no bracket covers falls back to the nearest one above it: with brackets 1 to 1 and
// 2 to 10, place 15 has the second one's reward.
const StdPageant* PageantBracket(std::uint32_t place) {
  const StdPageant* last = nullptr;
  for (const StdPageant& row : GetMetaDataMap<StdPageant>()) {
    if (std::cmp_less(place, row.tallranking)) continue;
    if (std::cmp_less_equal(place, row.lowranking)) return &row;
    if (!last || row.lowranking > last->lowranking) last = &row;
  }
  return last;
}

std::vector<const StdPageantserveraward*> PageantWay() {
  std::vector<const StdPageantserveraward*> way;
  for (const StdPageantserveraward& row : GetMetaDataMap<StdPageantserveraward>()) way.push_back(&row);
  std::ranges::sort(way, {}, &StdPageantserveraward::Forintegral);
  return way;
}

std::vector<ItemCount> PageantRewards(const MetaDataBase& row) {
  return ReadPairs(row, "item{}", "number{}", PairRule::StopAtEmptyPair);
}

std::vector<std::int32_t> PageantItems() {
  const auto* row = GetMetaData<StdOther>(OtherRow::PageantItems);
  return row ? ReadIds(row->type_string) : std::vector<std::int32_t>();
}
