#pragma once

#include "base/MergeBy.h"
#include "base/Number.h"
#include "tables/helpers.h"
#include "tables/row_names.h"
#include "tables/rows_general.h"
#include "tables/store.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

// The war of the camps, for the screens and for the server. Camps have the numbers 1 to 3.

// Its pennants, which members raise for their camp: one is found in battle or costs `price` gold. It gives the camp
// `points`, and the member `money` of the camps and some silver.
struct Pennant {
  static constexpr std::uint32_t kItem = 2129;   // a StdItem
  static constexpr std::int64_t kForPrize = 10;  // how many a player must raise for any prize, as the war's texts say
  std::int64_t price = 0, points = 0, money = 0;
  std::int64_t Silver() const { return 10 * points; }

  static Pennant Worth() {
    const StdOther* row = GetMetaData<StdOther>(OtherRow::Pennant);
    if (!row) return {};
    return {row->type_int, std::int64_t(row->type_float), ReadNumber<std::int64_t>(row->type_string).value_or(0)};
  }
};

// The reward for each member of the best camp who has raised enough.
inline std::vector<ItemCount> CampPrize() {
  const StdOther* row = GetMetaData<StdOther>(OtherRow::CampPrize);  // items and counts alternate
  const std::vector<std::int32_t> numbers = row ? ReadIds(row->type_string) : std::vector<std::int32_t>{};
  std::vector<ItemCount> prize;
  for (std::size_t i = 0; i + 1 < numbers.size(); i += 2)
    MergeBy(prize, ItemCount{std::uint32_t(numbers[i]), numbers[i + 1]}, &ItemCount::id);
  return prize;
}

// Whether no other camp has more points. Several can lead.
inline bool Leads(std::span<const std::uint32_t> points, std::uint32_t camp) {
  return camp > 0 && camp <= points.size() && points[camp - 1] > 0 && std::ranges::max(points) == points[camp - 1];
}

// The camp that leads alone; 0: several have the same points, or none has any.
inline std::uint32_t SoleLeader(std::span<const std::uint32_t> points) {
  std::uint32_t leader = 0;
  for (std::uint32_t camp = 1; camp <= points.size(); ++camp)
    if (Leads(points, camp)) {
      if (leader) return 0;
      leader = camp;
    }
  return leader;
}

// Whose colours the hall shows: the camp with the most points, of several the last one. The first one until the points
// are known: not every server sends them before the game asks.
inline std::uint32_t LeadingCamp(std::span<const std::uint32_t> points) {
  std::size_t best = 0;
  for (std::size_t i = 0; i < points.size(); ++i)
    if (points[i] >= points[best]) best = i;
  return std::uint32_t(best + 1);
}
