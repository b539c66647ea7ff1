#pragma once

#include "engine/assets/asset.h"
#include "tools/modelling/light.h"

#include <cmath>
#include <memory>

// Procedural textures, and the noise functions for them.
namespace modelling {

using engine::Color;
using engine::Vec2;

// Smooth noise, 0 … 1, that repeats after `period` units.
struct Period {  // after how many units the pattern repeats
  Period(int both) : x(both), y(both) {}
  Period(int across, int up) : x(across), y(up) {}
  int x, y;
};
float Noise(float x, float y, Period period, unsigned seed = 0);
// Noise of several octaves, each half as large as the previous one.
float Clouds(float x, float y, Period period, int octaves, unsigned seed = 0);
// Distances to the nearest and second nearest point; each square has one random point.
struct CellDistance {
  float nearest, second;
};
CellDistance Cells(float x, float y, Period period, unsigned seed = 0);

inline float Smooth(float low, float high, float x) {
  const float t = engine::Clamp01((x - low) / (high - low));
  return t * t * (3 - 2 * t);
}
inline Color Bright(Color c, float by) { return {c.r * by, c.g * by, c.b * by, c.a}; }
constexpr Color Rgb(int hex) {
  return {float(hex >> 16 & 255) / 255, float(hex >> 8 & 255) / 255, float(hex & 255) / 255, 1};
}

// Calls `color` for each pixel with its position, 0 … 1 from the bottom left.
template <class F> engine::Texture MakePicture(int width, int height, const F& color) {
  engine::Texture picture;
  picture.width = width;
  picture.height = height;
  picture.pixels.resize(std::size_t(width) * std::size_t(height) * 4);
  InParallel(std::size_t(height), [&](std::size_t y) {
    for (int x = 0; x < width; ++x) {
      const std::uint32_t packed =
          engine::PackColor(color((float(x) + 0.5f) / float(width), (float(y) + 0.5f) / float(height)));
      for (std::size_t i = 0; i < 4; ++i)
        picture.pixels[(y * std::size_t(width) + std::size_t(x)) * 4 + i] = std::uint8_t(packed >> i * 8);
    }
  });
  return picture;
}

}  // namespace modelling
