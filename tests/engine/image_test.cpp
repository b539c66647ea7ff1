/*
 * Turns a synthetic picture into PNG and JPEG bytes and reads it back with ReadImage(), then gives
 * the same reader damaged bytes. A bad image must come back as null with one line on stderr.
 */
#include "engine/image.h"

#include "engine/assets/asset.h"

#include <gtest/gtest.h>
#include <algorithm>

namespace engine {
namespace {

// Four bytes per pixel, row by row. The last byte stays at 255 because JPEG stores no alpha, so
// another value could not come back.
Texture Gradient(int width, int height) {
  Texture picture;
  picture.width = width;
  picture.height = height;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)
      for (int value : {x * 255 / width, y * 255 / height, 80, 255}) picture.pixels.push_back(std::uint8_t(value));
  return picture;
}

TEST(Image, SurvivesPngExactlyAndJpegNearly) {
  const Texture picture = Gradient(40, 24);
  const auto png = ReadImage(EncodePng(picture), "a.png");
  ASSERT_TRUE(png);
  EXPECT_EQ(png->pixels, picture.pixels);
  const auto jpeg = ReadImage(EncodeJpeg(picture, 95), "a.jpg");
  ASSERT_TRUE(jpeg);
  ASSERT_EQ(jpeg->pixels.size(), picture.pixels.size());
  for (std::size_t i = 0; i < picture.pixels.size(); ++i) ASSERT_NEAR(jpeg->pixels[i], picture.pixels[i], 16) << i;
}

TEST(Image, IsNullWhenDamaged) {
  const Texture picture = Gradient(40, 24);
  testing::internal::CaptureStderr();
  int failures = 0;
  for (const auto& whole : {EncodePng(picture), EncodeJpeg(picture)})
    for (std::size_t length : {std::size_t(0), std::size_t(3), std::size_t(20), whole.size() / 2, whole.size() - 20}) {
      EXPECT_FALSE(ReadImage(std::span(whole).first(length), "cut")) << length << " of " << whole.size();
      ++failures;
    }
  auto huge = EncodePng(picture);
  huge[16] = 0x7F;  // the width's highest byte
  EXPECT_FALSE(ReadImage(huge, "huge"));
  const std::string log = testing::internal::GetCapturedStderr();
  // Five cuts of two files plus the huge width make eleven lines, so a silent failure or a doubled
  // message fails the test.
  EXPECT_EQ(std::ranges::count(log, '\n'), failures + 1) << log;
}

}  // namespace
}  // namespace engine
