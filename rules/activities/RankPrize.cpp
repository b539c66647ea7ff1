/*
 * Finds the band of places that a player's place falls into on a leaderboard and reads its items.
 */
#include "rules/activities/RankPrize.h"

#include "tables/row_names.h"
#include "tables/rows_activity.h"
#include "tables/rows_ranking.h"
#include "tables/store.h"

#include <utility>

static Items PairsIn(const MetaDataBase& band, PairRule rule) {
  return ReadPairs(band, "reward_item_{}_id", "reward_item_{}_count", rule);
}

Items RankPrize::In(const StdRankReward& band) {
  const auto board = std::uint32_t(band.rank_type);
  // Guild war bands may have gaps between their items, so empty ids are skipped there; elsewhere
  // the first empty id ends the list.
  const bool isOfGuildWar = board >= BoardId::WarWeek && board <= BoardId::GuildWarMonth;
  return PairsIn(band, isOfGuildWar ? PairRule::SkipEmptyIds : PairRule::StopAtEmptyId);
}
Items RankPrize::In(const StdRankRewardActivity& band) { return PairsIn(band, PairRule::StopAtEmptyId); }

Items RankPrize::Of(std::uint32_t board, std::uint32_t place) {
  if (!place) return {};
  // The first band that fits wins. rank_max is the better place: 4 with a rank_min of 10 covers
  // places 4 to 10.
  for (const StdRankReward& band : GetMetaDataMap<StdRankReward>())
    if (std::cmp_equal(band.rank_type, board) && Covers(band, place)) return In(band);
  return {};
}
