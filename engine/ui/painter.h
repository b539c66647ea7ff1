#pragma once

#include "engine/ui/draw_list.h"

#include <memory>
#include <span>

namespace engine {

// A rounded box, plain or with a gradient, a border and a shadow.
struct BoxLook {
  Color top, bottom;          // gradient from top to bottom
  Color border{0, 0, 0, 0};
  float radius = 0, borderWidth = 0;
  float shadow = 0;           // width of the blur around it
  float shadowDrop = 0;       // how far it lies below the box
  Color shadowColor{0, 0, 0, 0.5f};
};

// What a widget draws itself with: places are its own, in units from its node's origin. The painter turns and scales
// them with the node and takes the alpha of everything above into account.
class Painter {
public:
  void Box(Rect area, const BoxLook& look);
  void Fill(Rect area, Color color) { Box(area, {.top = color, .bottom = color}); }
  void Picture(Rect area, const std::shared_ptr<const Texture>& texture, Color color = {}, Rect part = {0, 0, 1, 1},
               UiPaint paint = UiPaint::Picture);
  void Line(std::span<const Vec2> points, float width, Color color);

  // For everything else. Four vertices a quad, in order around it.
  void Quads(std::span<const UiVertex> vertices, const std::shared_ptr<const Texture>& texture);
  void Triangles(std::span<const UiVertex> vertices, std::span<const std::uint32_t> indices,
                 const std::shared_ptr<const Texture>& texture);

  // Texts stay sharp when they know the screen: pixels in one unit here, and the nearest point on the pixels' grid.
  float PixelsPerUnit() const { return pixelsPerUnit_; }
  Vec2 Snap(Vec2 point) const;

private:
  friend class WidgetFrame;
  explicit Painter(DrawList& list) : list_(list) {}
  std::uint32_t Faded(std::uint32_t color) const;

  DrawList& list_;
  Mat4 toCanvas_;       // of the widget at work
  float alpha_ = 1;     // of everything above it, and its own
  float pixelsPerUnit_ = 1;
  UiCommand state_;     // clip, softness and matrix for the next triangles
};

}  // namespace engine
