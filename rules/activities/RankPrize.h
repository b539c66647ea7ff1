#pragma once

#include "rules/economy/Prices.h"

#include <cstdint>
#include <utility>

struct StdRankReward;
struct StdRankRewardActivity;

// Rewards of leaderboards, by place. They are defined for ranges of places: rows of StdRankReward, and for the contest
// of the week of StdRankRewardActivity.
namespace RankPrize {

Items In(const StdRankReward& band);
Items In(const StdRankRewardActivity& band);
template <class Band> bool Covers(const Band& band, std::uint32_t place) {
  return std::cmp_greater_equal(place, band.rank_max) && std::cmp_less_equal(place, band.rank_min);
}

Items Of(std::uint32_t board, std::uint32_t place);  // StdRank; empty: nothing, as for place 0

}  // namespace RankPrize
