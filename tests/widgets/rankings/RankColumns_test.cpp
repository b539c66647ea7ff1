/*
 * Builds ranking boards by hand and checks which extra facts RankFacts picks for them, and in
 * which order, when their columns leave no room for these.
 */
#include "widgets/rankings/RankColumns.h"

#include "tables/row_names.h"
#include "tables/rows_ranking.h"

#include <gmock/gmock.h>

// Other tables may only have columns for the place, the name and the score.
TEST(RankFacts, SomeBoardsShowTheirsWithoutColumnsForThem) {
  const auto facts = [](std::uint32_t id, ERankDataType score) {
    StdRank board;
    board.id = std::int32_t(id);
    // All boards get the same three columns, and just the id and the third column's score differ.
    // A single ladder that shows HighLadderScore there, for example, must yield the number, win
    // rate and best as facts.
    board.reorder_label = 3;
    board.label1_lenth = board.label2_lenth = board.label3_lenth = 30;
    board.label1_data1 = int(ERankDataType::Rank);
    board.label2_data1 = int(ERankDataType::PlayerName);
    board.label3_data1 = int(score);
    std::vector<ERankDataType> shown;
    for (const RankColumn& one : RankFacts(board)) shown.push_back(one.data);
    return shown;
  };
  using enum ERankDataType;
  EXPECT_THAT(facts(BoardId::SingleLadder, HighLadderScore),
              testing::ElementsAre(HighLadderNum, HighLadderWinRate, HighLadderBest));
  EXPECT_THAT(facts(BoardId::Guilds, FleetLevel), testing::ElementsAre(ActiveValue, FleetPersonNum));
  EXPECT_THAT(facts(BoardId::BestOfBattle, BestTotalNum), testing::ElementsAre(BeGoodAtVehicle));
}
