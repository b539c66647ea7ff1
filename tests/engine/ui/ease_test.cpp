/*
 * Compares the easing curves with a table of known values and checks what unknown curves and times
 * out of range give. The names in the table are looked up with FindEase, so the test covers both
 * the names and the numbers of the curves. GetEaseProgress is tested at times from 0 to 1, Eased
 * also outside them.
 */
#include "engine/ui/ease.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

constexpr float kTimes[] = {0, 0.1f, 0.3f, 0.5f, 0.6f, 0.85f, 1};
// The order matters: the row's index plus 6 must be the number of the curve, so a row can't be
// moved or inserted on its own. For Quad at 0.3, In is 0.3 * 0.3 = 0.09 and Out is 1 - 0.7 * 0.7 =
// 0.51. InOut is half of In at 0.6, 0.36 / 2 = 0.18, and OutIn half of Out at 0.6, 0.84 / 2 =
// 0.42.
constexpr struct {
  std::string_view name;
  // One value for each of kTimes. Elastic and Back go below 0 or above 1 on the way, so progress
  // mustn't be limited to that range. ExpoEaseIn has to be 0 at the start, where 2^(10 * (t - 1))
  // alone would give about 0.001.
  float values[std::size(kTimes)];
} kTable[] = {
    {"QuadEaseOut", {0, 0.19f, 0.51f, 0.75f, 0.84f, 0.9775f, 1}},
    {"QuadEaseIn", {0, 0.01f, 0.09f, 0.25f, 0.36f, 0.7225f, 1}},
    {"QuadEaseInOut", {0, 0.02f, 0.18f, 0.5f, 0.68f, 0.955f, 1}},
    {"QuadEaseOutIn", {0, 0.18f, 0.42f, 0.5f, 0.52f, 0.745f, 1}},
    {"ExpoEaseOut", {0, 0.5f, 0.875f, 0.96875f, 0.984375f, 0.997238f, 1}},
    {"ExpoEaseIn", {0, 0.001953f, 0.007812f, 0.03125f, 0.0625f, 0.353553f, 1}},
    {"ExpoEaseInOut", {0, 0.001953f, 0.03125f, 0.5f, 0.875f, 0.996094f, 1}},
    {"ExpoEaseOutIn", {0, 0.375f, 0.492188f, 0.5f, 0.501953f, 0.5625f, 1}},
    {"CubicEaseOut", {0, 0.271f, 0.657f, 0.875f, 0.936f, 0.996625f, 1}},
    {"CubicEaseIn", {0, 0.001f, 0.027f, 0.125f, 0.216f, 0.614125f, 1}},
    {"CubicEaseInOut", {0, 0.004f, 0.108f, 0.5f, 0.744f, 0.9865f, 1}},
    {"CubicEaseOutIn", {0, 0.244f, 0.468f, 0.5f, 0.504f, 0.6715f, 1}},
    {"QuartEaseOut", {0, 0.3439f, 0.7599f, 0.9375f, 0.9744f, 0.999494f, 1}},
    {"QuartEaseIn", {0, 0.0001f, 0.0081f, 0.0625f, 0.1296f, 0.522006f, 1}},
    {"QuartEaseInOut", {0, 0.0008f, 0.0648f, 0.5f, 0.7952f, 0.99595f, 1}},
    {"QuartEaseOutIn", {0, 0.2952f, 0.4872f, 0.5f, 0.5008f, 0.62005f, 1}},
    {"QuintEaseOut", {0, 0.40951f, 0.83193f, 0.96875f, 0.98976f, 0.999924f, 1}},
    {"QuintEaseIn", {0, 0.00001f, 0.00243f, 0.03125f, 0.07776f, 0.443705f, 1}},
    {"QuintEaseInOut", {0, 0.00016f, 0.03888f, 0.5f, 0.83616f, 0.998785f, 1}},
    {"QuintEaseOutIn", {0, 0.33616f, 0.49488f, 0.5f, 0.50016f, 0.584035f, 1}},
    {"CircEaseOut", {0, 0.43589f, 0.714143f, 0.866025f, 0.916515f, 0.988686f, 1}},
    {"CircEaseIn", {0, 0.005013f, 0.046061f, 0.133975f, 0.2f, 0.473217f, 1}},
    {"CircEaseInOut", {0, 0.010102f, 0.1f, 0.5f, 0.8f, 0.97697f, 1}},
    {"CircEaseOutIn", {0, 0.3f, 0.458258f, 0.5f, 0.510102f, 0.642929f, 1}},
    {"SineEaseOut", {0, 0.156434f, 0.45399f, 0.707107f, 0.809017f, 0.97237f, 1}},
    {"SineEaseIn", {0, 0.012312f, 0.108993f, 0.292893f, 0.412215f, 0.766555f, 1}},
    {"SineEaseInOut", {0, 0.154508f, 0.404508f, 0.5f, 0.524472f, 0.773005f, 1}},
    {"SineEaseOutIn", {0, 0.154508f, 0.404508f, 0.5f, 0.524472f, 0.773005f, 1}},
    {"ElasticEaseOut", {0, 1.25f, 0.875f, 1.015625f, 0.984375f, 0.998619f, 1}},
    {"ElasticEaseIn", {-0.000488f, 0.001953f, -0.003906f, -0.015625f, -0.03125f, -0.353553f, 1}},
    {"ElasticEaseInOut", {0.000085f, 0.000339f, 0.023939f, 0.5f, 1.117462f, 1.003672f, 1}},
    {"ElasticEaseOutIn", {0, 0.5625f, 0.492188f, 0.499756f, 0.499023f, 0.5625f, 1}},
    {"BounceEaseOut", {0, 0.075625f, 0.680625f, 0.765625f, 0.7725f, 0.945156f, 1}},
    {"BounceEaseIn", {0, 0.011875f, 0.069375f, 0.234375f, 0.09f, 0.829844f, 1}},
    {"BounceEaseInOut", {0, 0.03f, 0.045f, 0.5f, 0.65125f, 0.965312f, 1}},
    {"BounceEaseOutIn", {0, 0.15125f, 0.38625f, 0.5f, 0.53f, 0.659687f, 1}},
    {"BackEaseOut", {0, 0.408828f, 0.907132f, 1.087698f, 1.099352f, 1.029168f, 1}},
    {"BackEaseIn", {0, -0.014314f, -0.0802f, -0.087698f, -0.029028f, 0.429716f, 1}},
    {"BackEaseInOut", {0, -0.037519f, -0.078833f, 0.5f, 0.910074f, 1.068240f, 1}},
    {"BackEaseOutIn", {0, 0.352901f, 0.549676f, 0.5f, 0.476775f, 0.546434f, 1}},
};

TEST(Ease, FollowsTheTable) {
  for (int i = 0; i < int(std::size(kTable)); ++i) {
    const auto& [name, values] = kTable[i];
    // A missing name becomes Linear and then fails the check of the number, with the name in the
    // message.
    const Ease ease = FindEase(name).value_or(Ease::Linear);
    EXPECT_EQ(int(ease), 6 + i) << name;
    for (std::size_t k = 0; k < std::size(kTimes); ++k)
      EXPECT_NEAR(EaseFunction::GetEaseProgress(ease, kTimes[k]), values[k], 3e-6f) << name << " at " << kTimes[k];
  }
}

TEST(Ease, UnknownCurvesAreLinear) {
  // The table covers 6 to 45, so 46 is the first number past it; these numbers return the time
  // unchanged.
  for (const int other : {-1, 0, 5, 46}) EXPECT_EQ(EaseFunction::GetEaseProgress(Ease(other), 0.3f), 0.3f) << other;
  for (const char* name : {"Linear", "EaseIn", "EaseOut", "EaseInOut", "BounceIn", "BounceOut"}) {
    const Ease ease = FindEase(name).value();
    // Eased limits the time first: -1 counts as 0 and 2 as 1.
    EXPECT_NEAR(Eased(ease, -1), 0, 1e-6f) << name;
    EXPECT_NEAR(Eased(ease, 2), 1, 1e-6f) << name;
  }
  EXPECT_LT(Eased(Ease::EaseIn, 0.3f), 0.3f);
  EXPECT_GT(Eased(Ease::EaseOut, 0.3f), 0.3f);
  // The start of a name isn't enough.
  EXPECT_FALSE(FindEase("QuadEase"));
}

}  // namespace
