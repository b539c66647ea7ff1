#include "core/util/StringCompute.h"

#include <gtest/gtest.h>

TEST(StringCompute, ComputesTheEditDistance) {
  const struct {
    const char *first, *second;
    int difference, cells;
    float rate;
  } kCases[] = {{"flaw", "lawn", 2, 16, 0.6f},
                {"tank", "tank", 0, 16, 1},
                {"", "tank", 4, 0, 0.2f},
                {"坦克", "坦克车", 1, 6, 0.75f}};
  StringCompute compute;
  for (const auto& one : kCases) {
    compute.Compute(one.first, one.second);
    EXPECT_EQ(compute.ComputeResult().Difference, one.difference) << one.second;
    EXPECT_FLOAT_EQ(compute.ComputeResult().Rate, one.rate) << one.second;
    EXPECT_EQ(compute.ComputeTimes(), one.cells) << one.second;
  }
}
