/*
 * Compares texts by edit distance, counted in characters; the rate is 1 - distance / (longer
 * length + 1), so "flaw" and "lawn" give 1 - 2 / 5 = 0.6.
 */
#include "core/util/StringCompute.h"

#include <gtest/gtest.h>

TEST(StringCompute, ComputesTheEditDistance) {
  const struct {
    const char *first, *second;
    int difference;
    float rate;
  } kCases[] = {{"flaw", "lawn", 2, 0.6f}, {"tank", "tank", 0, 1}, {"", "tank", 4, 0.2f}, {"坦克", "坦克车", 1, 0.75f}};
  StringCompute compute;
  for (const auto& one : kCases) {
    compute.Compute(one.first, one.second);
    EXPECT_EQ(compute.ComputeResult().Difference, one.difference) << one.second;
    EXPECT_FLOAT_EQ(compute.ComputeResult().Rate, one.rate) << one.second;
  }
}
