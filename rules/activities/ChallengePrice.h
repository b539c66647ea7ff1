#pragma once

#include "tables/rows_task.h"
#include "tables/store.h"

#include <cstdint>
#include <utility>

// What a player pays for another challenge when they have paid for `number` - 1 today. Tables may have fewer prices
// than the server allows exchanges: the last one then stays. Null: they have none.
inline const StdTaskChallengePrice* PriceOfExchange(std::uint32_t number) {
  const StdTaskChallengePrice* price = nullptr;
  for (const StdTaskChallengePrice& row : GetMetaDataMap<StdTaskChallengePrice>())
    if (std::cmp_less_equal(row.ID, number) && (!price || row.ID > price->ID)) price = &row;
  return price;
}
