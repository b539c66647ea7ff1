/*
 * Pins the random generator to exact numbers, so that a seed or a saved state gives the same
 * sequence again. Its whole state is a copyable value, and the range functions draw from the
 * generator they are given.
 */
#include "core/util/Random.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

TEST(Random, GivesTheSameNumbersForASeed) {
  const struct {
    std::int32_t seed;
    RandState state;
    std::int32_t draws[4];
  } cases[] = {
      {0, {0, 1, 1812433254, 1900727103}, {1900725526, 1900725046, 559298752, 107093222}},
      {12345, {12345, 2003863422, 878305975, 684417332}, {692788716, 636691660, 558118559, 1391800642}},
      {-7, {-7, 197869118, 1194376311, -2041116172}, {2041106160, 734016821, 382854974, 687297721}},
  };
  // The state is compared before the first draw, because Get changes it. Its first word is the
  // seed; for seed 0 the next is 0 * 1812433253 + 1 = 1, then 1 * 1812433253 + 1 = 1812433254.
  for (const auto& c : cases) {
    Rand random(c.seed);
    EXPECT_EQ(random.state, c.state);
    for (const std::int32_t draw : c.draws) EXPECT_EQ(random.Get(), draw) << c.seed;
  }
}

TEST(Random, ContinuesFromASavedState) {
  Rand random(3);
  const RandState kept = random.state;
  const float first = random.GetFloat();
  random.GetFloat();
  random.state = kept;
  EXPECT_EQ(random.GetFloat(), first);
}

TEST(Random, FloatsComeFromTheLowBits) {
  // Only the low 23 bits count: 8388607 has all of them set, and so has -1. Both 0 and 1 can
  // therefore occur.
  EXPECT_EQ(Rand::GetFloatFromInt(8388607), 1);
  EXPECT_EQ(Rand::GetFloatFromInt(-1), 1);
  EXPECT_EQ(Rand::GetFloatFromInt(std::numeric_limits<std::int32_t>::min()), 0);
}

TEST(Random, Ranges) {
  Rand random(12345);
  // A draw modulo the width of the range: 692788716 % 360 = 36.
  for (const std::int32_t want : {36, 340, 119, 322, 269, 145}) EXPECT_EQ(FRandom::RangedRandom(random, 0, 360), want);

  const RandState before = random.state;
  EXPECT_EQ(FRandom::RangedRandom(random, 5, 5), 5);
  // An empty range must not use up a draw, or later numbers would shift.
  EXPECT_EQ(random.state, before);

  std::set<std::int32_t> up, down;
  for (int i = 0; i < 1000; ++i) {
    up.insert(FRandom::RangedRandom(random, 7, 10));
    down.insert(FRandom::RangedRandom(random, 10, 7));
    const float number = FRandom::RangedRandom(random, -1.0f, 3.0f);
    EXPECT_TRUE(number >= -1 && number <= 3) << number;
  }
  // The first bound can be drawn and the second cannot, in either direction.
  EXPECT_EQ(up, std::set({7, 8, 9}));
  EXPECT_EQ(down, std::set({8, 9, 10}));
  // This width, 4294967295, does not fit in 32 signed bits; the call only has to finish.
  FRandom::RangedRandom(random, std::numeric_limits<std::int32_t>::min(), std::numeric_limits<std::int32_t>::max());
}

}  // namespace
