/*
 * Evaluates curves at, between and beyond their keys, and turns them into flat numbers and back.
 */
#include "engine/math/curve.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

TEST(Curve, MeetsItsKeysWithTheirSlopesAndStaysBeyondThem) {
  // A key is time, value, slope before and slope after. The two keys at time 2 make a jump from 1
  // to 5, where the later one counts.
  const Curve curve{{{1, 0, 0, 2}, {2, 1, -1, 0}, {2, 5, 0, 0}, {4, 3, 0, 0}}};
  EXPECT_EQ(curve.At(0), 0);
  EXPECT_EQ(curve.At(2), 5);  // a jump
  EXPECT_EQ(curve.At(3), 4);
  EXPECT_EQ(curve.At(9), 3);
  EXPECT_NEAR((curve.At(1.001f) - curve.At(1)) / 0.001f, 2, 0.01);
  EXPECT_NEAR((curve.At(1.9999f) - curve.At(1.9989f)) / 0.001f, -1, 0.02);
  EXPECT_EQ(Curve().At(1), 0);
}

TEST(Curve, KeepsItsKeysAsNumbers) {
  const Curve curve = Curve::FromNumbers({0, 1, 2, 3, 4, 5, 6, 7, 8});  // the incomplete last key is dropped
  EXPECT_EQ(curve.keys.size(), 2u);
  EXPECT_EQ(curve.Numbers(), (std::vector<float>{0, 1, 2, 3, 4, 5, 6, 7}));
}

}  // namespace
}  // namespace engine
