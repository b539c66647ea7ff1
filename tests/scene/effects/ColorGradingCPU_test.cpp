/*
 * Checks colour grading on the CPU, first for single colours and then for a whole lookup strip.
 * The fields of the grading object hold its settings, and the defaults leave colours unchanged, so
 * a test sets just what it examines.
 */
#include "scene/effects/ColorGradingCPU.h"

#include <gtest/gtest.h>

namespace {

using engine::Vec3;

void ExpectNear(Vec3 got, Vec3 wanted) {
  // The tolerance is about half a step of an 8-bit channel, 1/255 = 0.0039.
  for (int channel = 0; channel < 3; ++channel) EXPECT_NEAR(got[channel], wanted[channel], 0.002f) << channel;
}

TEST(ColorGradingCPU, ChangesNothingUnlessTold) {
  const ColorGradingCPU grading;
  for (const Vec3 color : {Vec3{0.2f, 0.5f, 0.9f}, Vec3{1, 0, 0}, Vec3{0.3f, 0.3f, 0.3f}, Vec3{0, 0.7f, 0.1f}})
    ExpectNear(grading.ColorGradeLDR(color), color);
  // Values outside 0 to 1 are clamped.
  ExpectNear(grading.ColorGradeLDR({2, -1, 0.5f}), {1, 0, 0.5f});
}

TEST(ColorGradingCPU, TurnsHuesAndTakesColourAway) {
  ColorGradingCPU grading;
  // Hue is counted in full turns: a third is 120 degrees and leads from red to green.
  grading.HueSatCon = {1 / 3.0f, 1, 1};
  ExpectNear(grading.ColorGradeLDR({1, 0, 0}), {0, 1, 0});
  grading.HueSatCon = {0, 0, 1};
  const Vec3 grey = grading.ColorGradeLDR({0, 1, 0});
  // Without saturation a colour becomes its luminance, to which pure green contributes 0.715.
  ExpectNear(grey, {0.715f, 0.715f, 0.715f});
}

TEST(ColorGradingCPU, FillsAStripWithAllColours) {
  engine::Texture lut;
  lut.width = 4;
  lut.height = 2;
  lut.pixels.resize(4 * 2 * 4);
  ColorGradingCPU grading;
  grading.Lut2D_Params = {2, 0, 0, 2};  // two squares: red along x, green per square, blue upwards
  grading.ColorGradingFragLDRFromScratch(lut);
  const auto texel = [&](int x, int y) {
    const std::uint8_t* pixel = &lut.pixels[std::size_t((y * 4 + x) * 4)];
    return std::array{int(pixel[0]), int(pixel[1]), int(pixel[2]), int(pixel[3])};
  };
  EXPECT_EQ(texel(0, 0), (std::array{0, 0, 0, 255}));
  EXPECT_EQ(texel(1, 0), (std::array{255, 0, 0, 255}));
  EXPECT_EQ(texel(2, 0), (std::array{0, 255, 0, 255}));
  EXPECT_EQ(texel(2, 1), (std::array{0, 255, 255, 255}));

  engine::Texture copy = lut;
  grading.Brightness = 0;
  grading.ColorGradingFragLDR(copy, lut);
  // Byte 4 is the red of texel (1, 0), which was 255 in the copy. The first argument receives the
  // result and the second is the source.
  EXPECT_EQ(copy.pixels[4], 0);
}

}  // namespace
