/*
 * Checks which battles a mission card counts for. A card for difficulty 2 counts only there, but
 * in a mode without difficulties it counts at 0, although it still says 2.
 */
#include "rules/activities/MissionCards.h"

#include "tables/enums.h"
#include "tables/rows_match.h"

#include <gtest/gtest.h>

namespace {

TEST(MissionCards, CountAtTheirDifficultyIfTheModeHasAny) {
  StdDouble card;
  card.Pattern1 = std::int32_t(EMatchMode::EMatchModePVEEscort);
  card.difficulty1 = 2;
  EXPECT_TRUE(MissionCards::CountsIn(card, std::uint32_t(card.Pattern1), 2));
  EXPECT_FALSE(MissionCards::CountsIn(card, std::uint32_t(card.Pattern1), 1));
  card.Pattern1 = std::int32_t(EMatchMode::EMatchModeClimbingTower);
  EXPECT_TRUE(MissionCards::CountsIn(card, std::uint32_t(card.Pattern1), 0)) << "floors have no difficulty";
}

}  // namespace
