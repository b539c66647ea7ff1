/*
 * Packs rectangles into a square by trying ever larger sides until all of them fit. The result is
 * then measured, and its extent rounded up to a power of two.
 */
#include "ui/textures/TextureAtlasHelper.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>

using engine::Rect;
using engine::Vec2;

namespace {

// Packs the rectangles into rows, the highest first. Returns an empty list if they don't fit.
std::vector<Rect> PackRows(std::span<const Vec2> sizes, float side) {
  std::vector<std::size_t> order(sizes.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, std::greater(), [&](std::size_t i) { return sizes[i].y; });
  struct Row {
    float y, used;
  };
  std::vector<Row> rows;
  std::vector<Rect> places(sizes.size());
  float top = 0;
  // With side 8, a 5x4 opens row 0, a 4x3 no longer fits beside it and opens a row at y 4, and a
  // 3x2 fills row 0 from x 5 to 8.
  for (std::size_t i : order) {
    const Vec2 size = sizes[i];
    auto row = std::ranges::find_if(rows, [&](const Row& one) { return one.used + size.x <= side; });
    if (row == rows.end()) {
      if (size.x > side || top + size.y > side) return {};
      row = rows.insert(row, {top, 0});
      top += size.y;
    }
    places[i] = {row->used, row->y, size.x, size.y};
    row->used += size.x;
  }
  return places;
}

}  // namespace

bool TextureAtlasHelper::GeneratTextureAtlas(int maxSize, std::vector<Rect>& results, std::span<const Vec2> sizes,
                                             int& width, int& height) {
  results.clear();
  if (std::ranges::any_of(sizes, [](Vec2 size) { return !(size.x > 0 && size.y > 0); })) return false;
  // A limit of 1000 tries 1, 2, 4 and so on to 512, then 1000 itself. An empty result means
  // another try, so an empty list of sizes ends as false.
  for (std::int64_t side = 1; results.empty() && side / 2 < maxSize; side *= 2)
    results = PackRows(sizes, float(std::min(side, std::int64_t(maxSize))));
  if (results.empty()) return false;
  unsigned side = unsigned(std::max({width, height, 1}));
  for (const Rect& place : results)
    side = std::max({side, unsigned(std::ceil(place.x + place.width)), unsigned(std::ceil(place.y + place.height))});
  width = height = int(std::bit_ceil(side));
  return true;
}
