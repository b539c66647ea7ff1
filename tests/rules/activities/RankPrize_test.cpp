/*
 * Checks a band whose second prize column is empty: for the guild war both prizes count, for the
 * team ladder only one.
 */
#include "rules/activities/RankPrize.h"

#include "tables/row_names.h"
#include "tables/rows_ranking.h"

#include <gtest/gtest.h>

TEST(RankPrize, OnlyTheGuildWarsColumnsMayHaveGaps) {
  StdRankReward band;
  band.reward_item_1_id = 2001;
  band.reward_item_3_id = 2002;
  band.rank_type = BoardId::GuildWarWeek;
  EXPECT_EQ(RankPrize::In(band).size(), 2u);
  band.rank_type = BoardId::TeamLadder;
  EXPECT_EQ(RankPrize::In(band).size(), 1u);
}
