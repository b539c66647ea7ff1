/*
 * Compares the engine's math with the standard library and pins its conventions: angles in
 * degrees, the directions of rotation, the limits of int and the range of depth.
 */
#include "engine/math/trig.h"
#include "engine/math/types.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace engine {
namespace {

void ExpectNear(Vec3 a, Vec3 b, float within = 1e-4f) {
  EXPECT_LT(Distance(a, b), within) << a.x << ' ' << a.y << ' ' << a.z;
}

TEST(Trig, AgreesWithTheSystemToOneStepOfFloat) {
  // x runs from −400 to almost 400 and unit from −1 to almost 1. The scaling keeps results inside
  // float: Exp gets at most 80, and Pow reaches about 400 to the 12th, 1.7e31.
  for (int i = -40000; i <= 40000; i += 7) {
    const float x = float(i) * 0.01f;
    EXPECT_NEAR(trig::Sin(x), std::sin(double(x)), 6e-8);
    EXPECT_NEAR(trig::Cos(x), std::cos(double(x)), 6e-8);
    const float unit = float(i) / 40000;
    EXPECT_NEAR(trig::Acos(unit), std::acos(double(unit)), 2.4e-7);
    EXPECT_NEAR(trig::Atan2(unit, x), std::atan2(double(unit), double(x)), 2.4e-7);
    EXPECT_FLOAT_EQ(trig::Exp(x / 5), float(std::exp(double(x / 5))));
    EXPECT_FLOAT_EQ(trig::Pow(std::fabs(x), 12 * unit), float(std::pow(std::fabs(double(x)), double(12 * unit))));
  }
  EXPECT_EQ(trig::Acos(2), 0);
}

TEST(Trig, TruncatesEveryFloat) {
  EXPECT_EQ(TruncToInt(-1.9f), -1);
  // A plain cast of such values to int is undefined in C++, so the function has to clamp them and
  // turn NaN into 0.
  EXPECT_EQ(TruncToInt(3e9f), std::numeric_limits<int>::max());
  EXPECT_EQ(TruncToInt(-3e9f), std::numeric_limits<int>::min());
  EXPECT_EQ(TruncToInt(std::numeric_limits<float>::quiet_NaN()), 0);
}

TEST(Rotation, FollowsTheConventions) {
  ExpectNear(FromEuler({0, 90, 0}) * kForward, kRight);
  ExpectNear(FromEuler({90, 0, 0}) * kForward, -kUp);
  ExpectNear(AngleAxis(30, Cross(kUp, kForward)) * kUp, {0, std::cos(0.5235988f), 0.5f});
  for (Vec3 e : {Vec3{10, 200, 300}, Vec3{350, 0, 0}, Vec3{80, 45, 120}, Vec3{0, 359, 1}})
    ExpectNear(ToEuler(FromEuler(e)), e, 0.02f);
  // At a pitch of 90 degrees, yaw and roll turn about the same axis, so ToEuler() may return other
  // angles than it was given; the turned vectors are compared instead.
  const Quat down = FromEuler({90, 40, 0});
  ExpectNear(FromEuler(ToEuler(down)) * kRight, down * kRight, 1e-2f);
  ExpectNear(LookRotation({1, 2, 3}) * kForward, Normalize(Vec3{1, 2, 3}));
  // Opposite vectors have a zero cross product, which gives no axis to turn about.
  ExpectNear(FromToRotation(kUp, -kUp) * kUp, -kUp);
  ExpectNear(Slerp({}, FromEuler({0, 90, 0}), 0.5f) * kForward, Normalize(Vec3{1, 0, 1}));
}

TEST(Matrix, ComposesInvertsAndProjects) {
  const Mat4 m = Compose({1, 2, 3}, FromEuler({20, 30, 40}), {2, 1, 0.5f});
  ExpectNear(TransformPoint(Inverse(m), TransformPoint(m, {4, 5, 6})), {4, 5, 6}, 1e-3f);
  // w is the distance from the camera, 1 at the near plane and 100 at the far one, so z / w runs
  // from −1 to 1.
  const Mat4 p = Perspective(60, 2, 1, 100);
  // The camera looks along −z of view space; the near plane lands on −w, the far plane on w.
  EXPECT_NEAR(p(2, 2) * -1 + p(2, 3), -1, 1e-5);
  EXPECT_NEAR(p(2, 2) * -100 + p(2, 3), 100, 1e-3);
}

}  // namespace
}  // namespace engine
