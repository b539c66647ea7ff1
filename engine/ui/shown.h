#pragma once

#include "engine/ui/draw_list.h"
#include "engine/ui/widget.h"

#include <cstdint>
#include <vector>

namespace engine {

class Engine;

// A widget that can be seen, as far as its panels let it. Those of no alpha count too: they may catch touches.
struct ShownWidget {
  Widget* widget = nullptr;
  Canvas* canvas = nullptr;
  std::uint64_t order = 0;
  float alpha = 1;                      // of everything above it
  Vec4 clip{-1e9f, -1e9f, 1e9f, 1e9f};  // left, bottom, right, top, in units of the canvas
  Vec2 softness;
};

// All of them from back to front, in the tree's current order. Valid until it changes.
std::vector<ShownWidget> ShownWidgets();

// From a node's own units to those of its canvas.
Mat4 ToCanvas(const Canvas& canvas, const Node& node);

// Draws the widgets in each frame: first those that need it are arranged, then everything draws itself. The first
// canvas enables it.
class WidgetLayer {
public:
  explicit WidgetLayer(Engine& engine);
  std::vector<Canvas*> canvases;  // that are switched on, in the order in which they were

  void Arrange();  // to the screen's size, and what changed its content
  void Draw(DrawList& list);
};

}  // namespace engine
