/*
 * Covers the geometry helpers: headings, rotations, tolerant comparison, positions as text,
 * crossing segments, points in shapes and curves. Headings are degrees on the ground plane, from
 * forward towards the right. Most tests walk through a table of cases and print the vector that
 * failed. Results that rounding can shift are compared with a tolerance, the others exactly.
 */
#include "core/util/Geometry.h"

#include "base/Format.h"
#include "protocol/PROTO_ARENA_LOGIC.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

using engine::kForward;
using engine::kRight;
using engine::kUp;
using engine::Vec3;
constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();

std::string Show(Vec3 v) { return Format("({0}, {1}, {2})", v.x, v.y, v.z); }

// A NaN in the result fails as well, because no comparison with NaN is true.
void ExpectNear(Vec3 got, Vec3 want) { EXPECT_LT(Distance(got, want), 1e-4f) << Show(got) << " for " << Show(want); }

TEST(Geometry, HeadingsRunFromForwardToTheRight) {
  const struct {
    Vec3 dir;
    float heading;
  } cases[] = {{kForward, 0}, {kRight, 90}, {-kForward, 180}, {-kRight, 270}, {{3, 7, 3}, 45}, {kUp, 270}};
  // Height is ignored, so {3, 7, 3} lies halfway between forward and right. Straight up has no
  // heading on the ground and yields 270, which is why it is left out of the way back below.
  for (const auto& c : cases) {
    EXPECT_NEAR(GameUtil::GetVectorAngle(c.dir), c.heading, 0.001f) << Show(c.dir);
    if (c.dir != kUp) ExpectNear(GameUtil::GetAngleVector(c.heading), GameUtil::Get2DDir(c.dir));
  }
  // From x 1 to x 4 at the same z, so the line runs to the right.
  EXPECT_NEAR(GameUtil::GetLineAngle({1, 5, 1}, {4, 0, 1}), 90, 0.001f);
  // Rounding makes directions a little longer than 1, which must not become NaN in the battle logic.
  EXPECT_EQ(GameUtil::GetVectorAngle({0, 0, 1.0001f}, true), 0);
  EXPECT_EQ(GameUtil::GetVectorAngle({0, 0, -1.0001f}, true), 180);
}

TEST(Geometry, AnglesHaveASign) {
  EXPECT_NEAR(GameUtil::Angle(kForward, kRight, kUp, false), 90, 0.001f);
  EXPECT_NEAR(GameUtil::Angle(kRight, kForward, kUp, false), -90, 0.001f);
  // The last argument turns negative angles into 0 to 360: -90 becomes 270.
  EXPECT_NEAR(GameUtil::Angle(kRight, kForward, kUp, true), 270, 0.001f);
  // The axis needn't have length 1.
  ExpectNear(GameUtil::RotateAroundAxis(kForward, 90, kUp * 5), kRight);

  EXPECT_EQ(GameUtil::Angle0To360(-30), 330);
  EXPECT_EQ(GameUtil::Angle0To360(720), 360);
  // One turn at most is taken off, so 800 becomes 440 and 720 stays at 360.
  EXPECT_EQ(GameUtil::Angle0To360(800), 440);
  // 350 is the same as -10 and lies within the limits, so it comes back unchanged.
  EXPECT_EQ(GameUtil::ClampAngle(350, -10, 10), 350);
  EXPECT_EQ(GameUtil::ClampAngle(30, -10, 10), 10);
  // 300 means -60, which is below -10. The limit is returned as 350.
  EXPECT_EQ(GameUtil::ClampAngle(300, -10, 10), 350);
}

TEST(Geometry, RotationsOfTheLogicAreWholeNumbers) {
  // Thousandths, cut towards zero: 1234.5 becomes 1234 and -1.9 becomes -1.
  EXPECT_EQ(GameUtil::GetCalcRot(1.2345f), 1234);
  EXPECT_EQ(GameUtil::GetCalcRot(-0.0019f), -1);
  EXPECT_EQ(GameUtil::GetCalcRot(kNaN), 0);
  // The last digit is dropped before the division: 12345 becomes 1234 and then 12.34.
  EXPECT_EQ(GameUtil::GetRealRot(12345), 12.34f);
  EXPECT_EQ(GameUtil::GetRealRot(-15), -0.01f);
  // 45 * 66 / 1000 = 2.97.
  EXPECT_EQ(GameUtil::GetMaxRotPerGameTurn(66, 45), 2.97f);
}

TEST(Geometry, ComparesAndRepairs) {
  EXPECT_TRUE(GameUtil::Equal(1, 1.0009f));
  // The tolerance lies around 0.001, whereas IsZero has none.
  EXPECT_FALSE(GameUtil::Equal(1, 1.0011f));
  EXPECT_TRUE(GameUtil::IsZero(-0.0f));
  EXPECT_FALSE(GameUtil::IsZero(1e-30f));
  EXPECT_TRUE(GameUtil::Vector3Equals({1, 2, 3}, {1.00009f, 2, 2.99995f}));
  EXPECT_FALSE(GameUtil::Vector3Equals({1, 2, 3}, {1, 2.0002f, 3}));
  EXPECT_EQ(GameUtil::DistanceWithoutY({3, 100, 0}, {0, -100, 4}), 5);
  Vec3 broken{1, kNaN, 3};
  // Also repairs the caller's vector by setting the broken part to 0, so the second call finds
  // nothing.
  EXPECT_TRUE(GameUtil::CheckIsNaN(broken));
  EXPECT_EQ(broken, Vec3(1, 0, 3));
  EXPECT_FALSE(GameUtil::CheckIsNaN(broken));
}

TEST(Geometry, ReadsAndWritesPositions) {
  EXPECT_EQ(GameUtil::ToGamePos(GameUtil::ToServerPos({1, 2, 3})), Vec3(1, 2, 3));
  EXPECT_EQ(GameUtil::ToVector3("1,-2.5,3", ','), Vec3(1, -2.5f, 3));
  // A part that isn't a number becomes 0. With the wrong number of parts the whole vector is zero.
  EXPECT_EQ(GameUtil::ToVector3("1,x,3", ','), Vec3(1, 0, 3));
  for (const char* text : {"", "1,2", "1,2,3,4", "1|2|3"}) EXPECT_EQ(GameUtil::ToVector3(text, ','), Vec3()) << text;
}

TEST(Geometry, FindsWhereSegmentsCross) {
  const struct {
    Vec3 start1, end1, start2, end2;
    bool useY, cross;
    Vec3 at;
  } cases[] = {
      {{-1, 0, 0}, {1, 0, 0}, {0, 0, -1}, {0, 0, 1}, false, true, {}},
      {{-1, 5, 0}, {1, 9, 0}, {0, -3, -1}, {0, 0, 1}, false, true, {}},  // heights are ignored
      {{-1, 5, 0}, {1, 5, 0}, {0, 0, -1}, {0, 0, 1}, true, false, {}},   // heights matter
      {{-1, 5, 0}, {1, 5, 0}, {0, 5, -1}, {0, 5, 1}, true, true, {0, 5, 0}},
      {{-1, 0, 0}, {1, 0, 0}, {2, 0, -1}, {2, 0, 1}, false, false, {}},  // only the infinite lines cross
      {{0, 0, 0}, {4, 0, 0}, {-1, 0, 0}, {1, 0, 0}, false, true, {}},    // parallel; the first one begins on the other
      // parallel; the first one begins before the other
      {{-2, 0, 0}, {4, 0, 0}, {-1, 0, 0}, {1, 0, 0}, false, false, {}},
      {{0, 0, 1}, {4, 0, 1}, {-1, 0, 0}, {1, 0, 0}, false, false, {}},
  };
  // Where no crossing is expected, the column "at" isn't compared. For parallel segments that
  // meet, the point is the start of the first one.
  for (const auto& c : cases) {
    const auto point = GameUtil::IsLineSegmentCrossed(c.start1, c.end1, c.start2, c.end2, c.useY);
    ASSERT_EQ(bool(point), c.cross) << Show(c.start1) << Show(c.start2);
    if (point) ExpectNear(*point, c.at);
  }
}

TEST(Geometry, KnowsWhichPointsAreInside) {
  // A square with sides of 4. The triangle a, b, c is the half where z is at least x, so {3, 0, 1}
  // is inside the square alone. Edges and corners count as inside, and height along the normal
  // doesn't matter.
  const Vec3 a{0, 0, 0}, b{0, 0, 4}, c{4, 0, 4}, d{4, 0, 0};
  const struct {
    Vec3 point;
    bool triangle, rectangle;
  } cases[] = {
      {{1, 0, 3}, true, true},  {{2, 9, 2}, true, true},      {{3, 0, 1}, false, true},   {{0, 0, 0}, true, true},
      {{4, 0, 2}, false, true}, {{4.1f, 0, 2}, false, false}, {{1, 0, -1}, false, false},
  };
  for (const auto& k : cases) {
    EXPECT_EQ(GameUtil::IsPointInsideTriangle(a, b, c, kUp, k.point), k.triangle) << Show(k.point);
    EXPECT_EQ(GameUtil::IsPointInsideRectangle(a, b, c, d, kUp, k.point), k.rectangle) << Show(k.point);
  }
  // The same triangle upright, projected along the other axes.
  EXPECT_TRUE(GameUtil::IsPointInsideTriangle({0, 0, 0}, {0, 4, 0}, {4, 4, 0}, kForward, {1, 3, 0}));
  // Mirrored across the diagonal, so it falls into the other half.
  EXPECT_FALSE(GameUtil::IsPointInsideTriangle({0, 0, 0}, {0, 4, 0}, {4, 4, 0}, kForward, {3, 1, 0}));
  EXPECT_TRUE(GameUtil::IsPointInsideTriangle({0, 0, 0}, {0, 4, 0}, {0, 4, 4}, kRight, {0, 3, 1}));
  EXPECT_TRUE(GameUtil::IsPointInsideTriangle(a, a, a, kUp, a));  // without an area only its first corner is inside
  EXPECT_FALSE(GameUtil::IsPointInsideTriangle(a, a, b, kUp, b));
}

TEST(Geometry, Curves) {
  // The last argument is the share of the first leg. 0.125 of 0.25 is half of that leg; below,
  // (0.625 - 0.25) / 0.75 is half of the second one.
  ExpectNear(GameUtil::LerpVector3({0, 0, 0}, {4, 0, 0}, {4, 0, 8}, 0.125f, 0.25f), {2, 0, 0});
  ExpectNear(GameUtil::LerpVector3({0, 0, 0}, {4, 0, 0}, {4, 0, 8}, 0.625f, 0.25f), {4, 0, 4});
  // 5 of 10 is half of a quarter turn, and the sine of 45 degrees is 0.70711. A total of 0 can't
  // be divided by, so the second argument comes back.
  EXPECT_NEAR(GameUtil::SinInterSlerp(10, 5, true), 0.70711f, 1e-5f);
  EXPECT_NEAR(GameUtil::SinInterSlerp(10, 50, false), 10, 1e-5f);
  EXPECT_EQ(GameUtil::SinInterSlerp(0, 5, true), 5);

  const auto curve = GameUtil::GetBeizerList({0, 0, 0}, {1, 2, 0}, {2, 0, 0}, 2);
  ASSERT_EQ(curve.size(), 2u);
  // The start is left out: the two points belong to t = 0.5 and t = 1. At 0.5 the weights are
  // 0.25, 0.5 and 0.25, so y is 0.5 * 2 = 1.
  ExpectNear(curve[0], {1, 1, 0});
  ExpectNear(curve[1], {2, 0, 0});
  EXPECT_TRUE(GameUtil::GetBeizerList({}, {}, {}, 0).empty());

  EXPECT_EQ(GameUtil::CalcResultOfOneEleTwoOrderEquation(1, -3, 2), 2);
  // Same roots as above, 1 and 2. The one with the plus sign before the square root is returned,
  // (-3 + 1) / -2 = 1, which isn't always the larger.
  EXPECT_EQ(GameUtil::CalcResultOfOneEleTwoOrderEquation(-1, 3, -2), 1);
  // Without a square term the equation is linear: 2x - 4 = 0.
  EXPECT_EQ(GameUtil::CalcResultOfOneEleTwoOrderEquation(0, 2, -4), 2);
}

}  // namespace
