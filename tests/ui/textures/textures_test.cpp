/*
 * Checks the packing of rectangles into a square atlas and the scaling of textures in memory. The
 * atlas cases compare the side with a known value, then test each pair of places for overlap. The
 * scaling cases run small gradients through both filters and compute each expected pixel from its
 * position, so a wrong row, column or channel shows up as a wrong number.
 */
#include "engine/assets/asset.h"
#include "ui/textures/TextureAtlasHelper.h"
#include "ui/textures/TextureScale.h"

#include <gtest/gtest.h>

#include <cmath>

using engine::Rect;
using engine::Texture;
using engine::Vec2;

namespace {

// Touching edges don't count as overlap, since all comparisons are strict. Places 50 wide at x = 0
// and x = 50 pass: 50 < 0 + 50 is false.
bool Overlap(const Rect& a, const Rect& b) {
  return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height && b.y < a.y + a.height;
}

TEST(TextureAtlas, HoldsAllSideBySideInASquare) {
  // Sides are powers of two: four squares of 64 fill 128 exactly, while a height of 150 needs 256.
  // Refused are sizes that exceed the limit, an empty list, a size without width and a limit of 0.
  const struct {
    int most;
    std::vector<Vec2> sizes;
    int side;  // 0: they don't fit
  } cases[] = {
      {1024, {{100, 150}}, 256},
      {1024, {{64, 64}, {64, 64}, {64, 64}, {64, 64}}, 128},
      {1024, {{10, 200}, {300, 20}, {33, 33}, {128, 64}, {1, 1}, {64, 128.5f}}, 512},
      {100, {{60, 60}, {60, 60}}, 0},
      {100, {{101, 10}}, 0},
      {100, {}, 0},
      {100, {{50, 50}, {0, 10}}, 0},
      {0, {{1, 1}}, 0},
  };
  for (const auto& one : cases) {
    // Starts with a leftover place, which must be gone after success and failure alike.
    std::vector<Rect> places{{1, 2, 3, 4}};
    int width = 0, height = 0;
    EXPECT_EQ(TextureAtlasHelper::GeneratTextureAtlas(one.most, places, one.sizes, width, height), one.side > 0);
    EXPECT_EQ(std::pair(width, height), std::pair(one.side, one.side));
    ASSERT_EQ(places.size(), one.side > 0 ? one.sizes.size() : 0u);
    for (std::size_t i = 0; i < places.size(); ++i) {
      EXPECT_EQ((Vec2{places[i].width, places[i].height}), one.sizes[i]);
      EXPECT_LE(std::max(places[i].x + places[i].width, places[i].y + places[i].height), float(one.side));
      for (std::size_t k = 0; k < i; ++k) EXPECT_FALSE(Overlap(places[i], places[k])) << i << " " << k;
    }
  }
  std::vector<Rect> places;
  // The sizes passed in count as a lower bound: 600 leads to a side of 1024, although 8x8 would
  // fit into far less.
  int width = 600, height = 10;  // from an earlier call
  EXPECT_TRUE(TextureAtlasHelper::GeneratTextureAtlas(1024, places, std::vector<Vec2>{{8, 8}}, width, height));
  EXPECT_EQ(std::pair(width, height), std::pair(1024, 1024));
}

// Red grows to the right, green upwards. The buffer has the exact size, so that the sanitizer detects reads beyond it.
Texture Gradient(int width, int height) {
  Texture texture;
  texture.width = width;
  texture.height = height;
  // The largest source is 20 wide, so values reach 190 and fit into a byte. Blue and alpha are the
  // same everywhere, so that blending must leave them unchanged.
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x)
      for (int value : {x * 10, y * 10, 7, 255}) texture.pixels.push_back(std::uint8_t(value));
  texture.pixels.shrink_to_fit();
  return texture;
}

TEST(TextureScale, ReadsNothingBeyondTheEdges) {
  // Each size is scaled to each other and to itself. Single rows and columns matter most, as they
  // have no neighbour to blend with.
  const std::pair<int, int> sizes[] = {{1, 1}, {1, 9}, {9, 1}, {2, 2}, {7, 5}, {20, 20}};
  for (const auto& [width, height] : sizes)
    for (const auto& [newWidth, newHeight] : sizes)
      for (const bool smooth : {true, false}) {
        Texture texture = Gradient(width, height);
        ASSERT_TRUE((smooth ? TextureScale::Bilinear : TextureScale::Point)(texture, newWidth, newHeight));
        ASSERT_EQ(texture.pixels.size(), std::size_t(newWidth * newHeight * 4));
        for (int y = 0; y < newHeight; ++y)
          for (int x = 0; x < newWidth; ++x) {
            const std::uint8_t* pixel = &texture.pixels[std::size_t(y * newWidth + x) * 4];
            // Works out the source value for one axis. From 7 to 20 pixels, position 19 gives 10 *
            // 19 * 6 / 20 = 57 when smooth. Otherwise the integer division 19 * 7 / 20 picks pixel
            // 6, which holds 60.
            const auto from = [&](int at, int before, int now) {
              return smooth ? std::lround(10.0 * at * (before - 1) / now) : 10 * (at * before / now);
            };
            // The flag doubles as the tolerance: 1 for the rounding of the smooth filter, 0 for
            // copied pixels.
            ASSERT_NEAR(pixel[0], from(x, width, newWidth), smooth);
            ASSERT_NEAR(pixel[1], from(y, height, newHeight), smooth);
            ASSERT_EQ(pixel[2], 7);
            ASSERT_EQ(pixel[3], 255);
          }
      }
}

TEST(TextureScale, RefusesEmptySizes) {
  Texture texture = Gradient(4, 4), empty;
  EXPECT_FALSE(TextureScale::Bilinear(texture, 0, 4));
  EXPECT_FALSE(TextureScale::Point(texture, 4, -1));
  EXPECT_FALSE(TextureScale::Point(empty, 4, 4));
  // A refused call leaves size and pixels as they were.
  EXPECT_EQ(texture.width, 4);
  EXPECT_EQ(texture.pixels, Gradient(4, 4).pixels);
}

}  // namespace
