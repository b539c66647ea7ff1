/*
 * Feeds results of the geometry helpers and of the random generator into a digest and compares it
 * with a fixed number, so that a change of their results shows up. Both tests draw their inputs
 * from a generator with a fixed seed, so the expected numbers belong to just this sequence of
 * draws and additions.
 */
#include "core/util/Geometry.h"
#include "core/util/Random.h"

#include "tests/Digest.h"

#include <gtest/gtest.h>

// The calculations that battles use; see tests/engine/same_bits_test.cpp.
namespace {

using engine::Vec3;

TEST(SameBits, OfGeometry) {
  Digest digest;
  Rand random(1);
  const auto vec = [&random](float reach) {
    // Separate declarators fix the order x, y, z of the draws; as arguments of a function call
    // they could be evaluated in another order.
    const float x = random.GetSignedFloat(), y = random.GetSignedFloat(), z = random.GetSignedFloat();
    return Vec3{x, y, z} * reach;
  };
  for (int i = 0; i < 5000; ++i) {
    const Vec3 a = vec(100), b = vec(100), c = vec(100), d = vec(100);
    const float heading = GameUtil::GetVectorAngle(a), share = random.GetFloat();
    digest.Add(heading);
    digest.Add(GameUtil::GetLineAngle(a, b));
    digest.Add(GameUtil::GetAngleVector(heading));
    digest.Add(GameUtil::RotateAroundAxis(b, heading, c));
    digest.Add(GameUtil::Angle(a, b, c, i % 2));
    digest.Add(std::uint32_t(GameUtil::GetCalcRot(heading)));
    digest.Add(GameUtil::GetRealRot(GameUtil::GetCalcRot(heading)));
    digest.Add(GameUtil::SinInterSlerp(share, random.GetFloat(), false));
    digest.Add(GameUtil::LerpVector3(a, b, c, share, 0.4f));
    digest.Add(GameUtil::CalcResultOfOneEleTwoOrderEquation(share, 9, -heading));
    digest.Add(GameUtil::IsLineSegmentCrossed(a, b, c, d).value_or(Vec3{}));
    digest.Add(std::uint32_t(GameUtil::IsPointInsideRectangle(a, b, c, a + c - b, GameUtil::Flat(d), d)));
  }
  EXPECT_EQ(digest.Value(), 7064507640745250470u);
}

TEST(SameBits, OfRandomNumbers) {
  Digest digest;
  Rand random(12345);
  for (int i = 0; i < 5000; ++i) {
    digest.Add(random.GetSignedFloat());
    digest.Add(FRandom::RangedRandom(random, -2.5f, 7.0f));
    // From i = 2501 on the first bound is above the second, so reversed ranges are in the digest
    // too.
    digest.Add(std::uint32_t(FRandom::RangedRandom(random, i, 5000 - i)));
  }
  EXPECT_EQ(digest.Value(), 16070491967601840860u);
}

}  // namespace
