#pragma once

#include "engine/ui/draw_list.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

namespace engine {

struct GlyphPicture;

// A rounded box, plain or with a gradient, a border and a shadow.
struct BoxLook {
  Color top{0, 0, 0, 0}, bottom{0, 0, 0, 0};  // gradient from top to bottom
  Color border{0, 0, 0, 0};
  float radius = 0, borderWidth = 0;
  float shadow = 0;      // width of the blur around it
  float shadowDrop = 0;  // how far the shadow is below the box
  Color shadowColor{0, 0, 0, 0.5f};
};

// The side from which a picture fills; the round ones start at the top.
enum class FillMode : std::uint8_t { LeftToRight, RightToLeft, BottomToTop, TopToBottom, Clockwise, Counterclockwise };

// For triangles without a texture: the inside of a box that has no end.
constexpr UiVertex PlainVertex(Vec2 at, Color color) { return {at, {}, PackColor(color), 0, {1e6f, 1e6f, 0, 0}}; }

// What a widget draws itself with: places are its own, in units from its node's origin. The painter turns and scales
// them with the node and takes the alpha of everything above into account.
class Painter {
public:
  void Box(Rect area, const BoxLook& look);
  void Fill(Rect area, Color color) { Box(area, {.top = color, .bottom = color}); }
  void Picture(Rect area, const std::shared_ptr<const Texture>& texture, Color color = {}, Rect part = {0, 0, 1, 1},
               UiPaint paint = UiPaint::Picture);
  // A glyph that was drawn for this many pixels a unit; see PixelsPerUnit.
  void Glyph(const GlyphPicture& glyph, Vec2 pen, Color color, float pixelsPerUnit);
  void Line(std::span<const Vec2> points, float width, Color color);

  // From now on only this share of `area` shows, until the widget is done.
  void ShowPart(Rect area, FillMode mode, float amount);

  // For everything else. Four vertices a quad, in order around it.
  void Quads(std::span<const UiVertex> vertices, const std::shared_ptr<const Texture>& texture);
  void Triangles(std::span<const UiVertex> vertices, std::span<const std::uint32_t> indices,
                 const std::shared_ptr<const Texture>& texture);

  // For sharp texts: pixels per unit, and the nearest point of the pixel grid.
  float PixelsPerUnit() const { return pixelsPerUnit_; }
  Vec2 Snap(Vec2 point) const;
  void Move(Vec2 way);  // moves everything that is drawn after it
  // Moves everything drawn after it by less than a pixel, so that the node's origin is on the grid.
  void SnapOrigin();

  // ---- for the code that passes it from widget to widget
  explicit Painter(DrawList& list) : list_(list) {}
  void SetState(const UiCommand& state);  // its matrix, clip and softness
  void SetCanvas(Vec2 size, float pixelsPerUnit) {
    corner_ = size * -0.5f;
    canvasPixels_ = pixelsPerUnit;
  }
  void SetWidget(const Mat4& toCanvas, float alphaAbove);

private:
  void AddBox(Rect area, const BoxLook& look, UiPaint paint);
  std::optional<std::uint32_t> Add(std::span<const UiVertex> vertices, const std::shared_ptr<const Texture>& texture);
  void Begin(const std::shared_ptr<const Texture>& texture);
  void Finish();
  void AddCut(std::span<const UiVertex, 4> quad, const std::shared_ptr<const Texture>& texture);
  std::uint32_t Faded(std::uint32_t color) const;

  DrawList& list_;
  UiCommand state_;
  bool fresh_ = true;       // the next triangles need a command of their own
  Vec2 corner_;             // bottom left of the screen, in units of the canvas
  float canvasPixels_ = 1;  // in one unit of the canvas
  Mat4 toCanvas_;           // of the widget at work
  float alpha_ = 1;         // combined alpha of the panels above it
  float pixelsPerUnit_ = 1;
  // The visible part of a filled picture: everything inside all edges of one of the pieces. None: the whole picture.
  struct Edge {
    Vec2 normal;
    float least = 0;
  };
  std::vector<std::vector<Edge>> pieces_;
};

}  // namespace engine
