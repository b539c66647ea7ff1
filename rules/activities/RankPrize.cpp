#include "rules/activities/RankPrize.h"

#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <utility>

Items RankPrize::Of(std::uint32_t board, std::uint32_t place) {
  if (!place) return {};
  for (const StdRankReward& band : GetMetaDataMap<StdRankReward>())
    if (std::cmp_equal(band.rank_type, board) && Covers(band, place)) return In(band);
  return {};
}
