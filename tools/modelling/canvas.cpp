/*
 * Paints leaves and rectangles pixel by pixel into an RGBA picture. Leaf works out how much of
 * each pixel it covers, and Blend mixes the colour over what is already there, so later calls
 * cover earlier ones. Blend doesn't check its position, so an area must lie within the picture.
 */
#include "tools/modelling/canvas.h"

#include <algorithm>

namespace modelling {

void Canvas::Blend(int x, int y, Color color, float strength) {
  const std::size_t at = (std::size_t(y) * std::size_t(picture_.width) + std::size_t(x)) * 4;
  // The fourth target is 1, so painting makes pixels more opaque whatever the alpha of `color` is.
  const float parts[] = {color.r, color.g, color.b, 1};
  for (std::size_t i = 0; i < 4; ++i) {
    std::uint8_t& old = picture_.pixels[at + i];
    old = std::uint8_t(engine::Lerp(float(old), engine::Clamp01(parts[i]) * 255, strength) + 0.5f);
  }
}

void Canvas::Leaf(Vec2 from, Vec2 to, float width, Color color, engine::Rect area) {
  const Vec2 way = to - from;
  const float length = std::max(Length(way), 1e-3f);
  const float low = std::min(from.y, to.y) - width, high = std::max(from.y, to.y) + width;
  const float left = std::min(from.x, to.x) - width, right = std::max(from.x, to.x) + width;
  for (int y = std::max(int(low), int(area.y)); y < std::min(int(high) + 1, int(area.y + area.height)); ++y)
    for (int x = std::max(int(left), int(area.x)); x < std::min(int(right) + 1, int(area.x + area.width)); ++x) {
      const Vec2 to_ = Vec2{float(x) + 0.5f, float(y) + 0.5f} - from;
      const float along = Dot(to_, way) / (length * length), beside = (to_.x * way.y - to_.y * way.x) / length;
      if (along < 0 || along > 1) continue;
      // Full width around the middle, where the factor would be 1.17, and 12 % of it at both ends.
      const float half = width * 0.5f * std::min(1.0f, 4.2f * along * (1 - along) + 0.12f);
      // Fades over one pixel across the edge, which smooths the outline.
      const float inside = engine::Clamp01(half - std::fabs(beside) + 0.5f);
      const float light = 1 + 0.12f * (beside > 0 ? 1.0f : -1.0f);  // leaves are folded along their middle
      if (inside > 0) Blend(x, y, Bright(color, light), inside);
    }
}

void Canvas::Fill(engine::Rect area, Color color) {
  for (int y = int(area.y); y < int(area.y + area.height); ++y)
    for (int x = int(area.x); x < int(area.x + area.width); ++x) Blend(x, y, color, 1);
}

}  // namespace modelling
