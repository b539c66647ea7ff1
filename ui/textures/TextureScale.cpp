/*
 * Resizes a texture's pixels on the CPU. Both methods only supply the rule for a single pixel;
 * Scale checks the sizes, runs that rule for each new pixel into a separate buffer and then swaps
 * the buffer in. Rows are independent of each other, so ForRows can give them to several threads
 * without locks.
 */
#include "ui/textures/TextureScale.h"

#include "engine/assets/asset.h"

#include <algorithm>
#include <cmath>
#include <thread>

namespace {

struct Pixels {
  const engine::Texture& texture;
  // Rows follow each other without gaps. In a picture 4 wide with 3 channels, x 1 and y 2 are at
  // byte (2 * 4 + 1) * 3 = 27.
  const std::uint8_t* At(int x, int y) const {
    return &texture
                .pixels[(std::size_t(y) * std::size_t(texture.width) + std::size_t(x)) * std::size_t(texture.channels)];
  }
};

// Distributes the rows over all processors.
template <class F> void ForRows(int rows, F&& work) {
  // The number of processors may be reported as 0, which becomes 1. There must be at least one
  // row, which Scale checks beforehand.
  const int parts = std::clamp(int(std::thread::hardware_concurrency()), 1, rows);
  // Ten rows in four parts begin at 0, 2, 5 and 7, and the last part ends at 10.
  const auto first = [=](int part) { return int(std::int64_t(rows) * part / parts); };
  const auto run = [&](int part) {
    for (int y = first(part); y < first(part + 1); ++y) work(y);
  };
  std::vector<std::jthread> threads;  // joined at the end of this function
  for (int part = 1; part < parts; ++part) threads.emplace_back(run, part);
  // The calling thread does the first part itself.
  run(0);
}

// `pixel` writes the pixel at x, y of the scaled picture.
template <class F> bool Scale(engine::Texture& texture, int width, int height, F&& pixel) {
  if (width < 1 || height < 1 || texture.pixels.empty()) return false;
  const std::size_t channels = std::size_t(texture.channels);
  std::vector<std::uint8_t> scaled(std::size_t(width) * std::size_t(height) * channels);
  ForRows(height, [&](int y) {
    std::uint8_t* to = &scaled[std::size_t(y) * std::size_t(width) * channels];
    for (int x = 0; x < width; ++x, to += channels) pixel(x, y, to);
  });
  // Changed only after all rows are done, since `pixel` still reads the old pixels through the old
  // width.
  texture.width = width;
  texture.height = height;
  texture.pixels = std::move(scaled);
  ++texture.revision;
  return true;
}

}  // namespace

bool TextureScale::Bilinear(engine::Texture& texture, int newWidth, int newHeight) {
  const Pixels pixels{texture};
  const int right = texture.width - 1, top = texture.height - 1, channels = texture.channels;
  // From 4 pixels to 8 the ratio is 3 / 8 = 0.375, so x 7 reads at 2.625, a mix of pixels 2 and 3.
  const float ratioX = float(right) / float(newWidth), ratioY = float(top) / float(newHeight);
  return Scale(texture, newWidth, newHeight, [=](int x, int y, std::uint8_t* to) {
    const float fromX = float(x) * ratioX, fromY = float(y) * ratioY;
    const int x0 = int(fromX), y0 = int(fromY), x1 = std::min(x0 + 1, right), y1 = std::min(y0 + 1, top);
    const std::uint8_t *low0 = pixels.At(x0, y0), *low1 = pixels.At(x1, y0), *high0 = pixels.At(x0, y1),
                       *high1 = pixels.At(x1, y1);
    for (int i = 0; i < channels; ++i) {
      const float low = std::lerp(float(low0[i]), float(low1[i]), fromX - float(x0));
      const float high = std::lerp(float(high0[i]), float(high1[i]), fromX - float(x0));
      // Adding a half before the cast rounds to the nearest value: 127.6 becomes 128.
      to[i] = std::uint8_t(std::lerp(low, high, fromY - float(y0)) + 0.5f);
    }
  });
}

bool TextureScale::Point(engine::Texture& texture, int newWidth, int newHeight) {
  const Pixels pixels{texture};
  // 64 bits keep the products below from overflowing. From 4 pixels to 8, x 5 takes old pixel 5 *
  // 4 / 8 = 2.
  const std::int64_t width = texture.width, height = texture.height;
  const int channels = texture.channels;
  return Scale(texture, newWidth, newHeight, [=](int x, int y, std::uint8_t* to) {
    std::copy_n(pixels.At(int(x * width / newWidth), int(y * height / newHeight)), channels, to);
  });
}
