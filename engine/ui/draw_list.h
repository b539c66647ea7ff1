#pragma once

#include "engine/assets/asset.h"

#include <cstdint>
#include <memory>
#include <vector>

// The widgets of one frame as plain data. `FrameList::ui` holds it; the display draws it over the cameras' pictures.
namespace engine {

// How the triangles of a vertex are filled. All three vertices of a triangle have the same.
enum class UiPaint : std::uint32_t {
  Box,      // rounded box with a border
  Shadow,   // the same shape, blurred outwards
  Picture,  // texture times colour
  Glyph,    // colour, with the texture's one channel as coverage
  Mask = 0xF,
  Additive = 0x10,  // adds light, for effects
  Grey = 0x20,      // a picture without its colours
};
constexpr UiPaint operator|(UiPaint a, UiPaint b) { return UiPaint(std::uint32_t(a) | std::uint32_t(b)); }

struct UiVertex {
  Vec2 position;  // in units of the canvas, y up
  Vec2 uv;        // of the texture; Box and Shadow: the place against the box's centre, in units
  // Red in the lowest byte; alpha isn't multiplied in. Corners may differ: a gradient.
  std::uint32_t color = 0xFFFFFFFF;
  std::uint32_t border = 0;  // Box: the border's colour
  Vec4 shape;                // Box: half width, half height, corner radius, border width; Shadow: blur width last
  UiPaint paint = UiPaint::Box;
};

// Triangles that are drawn in one go.
struct UiCommand {
  std::shared_ptr<const Texture> texture;  // null: nothing in it needs one
  Mat4 matrix;                             // units of the canvas to the screen's -1 … 1
  Vec4 clip{-1e9f, -1e9f, 1e9f, 1e9f};     // left, bottom, right, top, in units of the canvas
  Vec2 softness;                           // width of the fading rim inside the clip
  std::uint32_t first = 0, count = 0;      // range of DrawList::indices
};

// Commands in drawing order. Blending: colour × alpha over the existing picture; no depth test, triangles are
// two-sided.
struct DrawList {
  std::vector<UiVertex> vertices;
  std::vector<std::uint32_t> indices;  // triangles
  std::vector<UiCommand> commands;
  void Clear() {  // keeps the memory
    vertices.clear();
    indices.clear();
    commands.clear();
  }
};

}  // namespace engine
