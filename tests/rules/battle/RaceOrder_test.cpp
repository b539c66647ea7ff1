#include "rules/battle/RaceOrder.h"

#include <gtest/gtest.h>

namespace {
const RaceOrder kCourse({100, 80, 120});
}

// Compared in pairs, by checkpoints and by the remaining distance to different checkpoints, each of these three would
// be ahead of the next.
TEST(RaceOrder, ARacerWhoTurnsRoundBehindACheckpointStaysAheadOfThoseBeforeIt) {
  const RaceStanding racers[] = {{.point = 1, .left = 50},  // 50 m before the second point
                                 {.point = 2, .left = 81},  // has passed it, turned round, and is now 1 m before it
                                 {.point = 1, .left = 10}};
  EXPECT_EQ(kCourse.Ranks(racers), (std::vector{3, 1, 2}));
}

TEST(RaceOrder, CountsLapsAndThenTimes) {
  const RaceStanding racers[] = {{.laps = 1, .point = 3, .left = 20},
                                 {.completed = true, .time = 91000, .laps = 3},
                                 {.point = 2, .left = 0.5f},
                                 {.completed = true, .time = 90000, .laps = 3},
                                 {.laps = 2, .point = 3, .left = 99}};
  EXPECT_EQ(kCourse.Ranks(racers), (std::vector{4, 2, 5, 1, 3}));
}
