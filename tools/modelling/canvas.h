#pragma once

#include "tools/modelling/picture.h"

namespace modelling {

// Paints leaves, blades and needles on top of each other. Positions and sizes are in pixels, from the bottom left.
class Canvas {
public:
  Canvas(int width, int height, Color under)
      : picture_(MakePicture(width, height, [=](float, float) { return under; })) {}

  // A leaf that narrows towards both ends; `from` is its root. Nothing is painted outside of `area` (x, y, width,
  // height).
  void Leaf(Vec2 from, Vec2 to, float width, Color color, engine::Rect area);
  void Fill(engine::Rect area, Color color);
  const engine::Texture& Picture() const { return picture_; }

private:
  void Blend(int x, int y, Color color, float strength);
  engine::Texture picture_;
};

}  // namespace modelling
