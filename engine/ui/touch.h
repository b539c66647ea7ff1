#pragma once

#include "engine/ui/widget.h"

#include <vector>

namespace engine {

// What fingers and the mouse reach. Switched off (`SetEnabled`) it lets them through to what lies below.
class TouchArea : public Component {
public:
  static constexpr std::string_view kName = "TouchArea";
  static void Describe(auto& v) {
    v("ownSize", &TouchArea::ownSize_);
    v("size", &TouchArea::size_);
    v("center", &TouchArea::center_);
  }

  // Against the node's origin. It is the widget's area until somebody sets a size or centre.
  Rect Area() const;
  Vec2 Size() const { return {Area().width, Area().height}; }
  Vec2 Center() const;
  void SetSize(Vec2 size);
  void SetCenter(Vec2 center);

private:
  bool ownSize_ = false;
  Vec2 size_, center_;
};

// The touch areas that can be seen and reached now, from the back to the front, as they were drawn last.
struct TouchTarget {
  Ref<TouchArea> area;
  Rect clip;  // of the panels around it, in units of the canvas
};
std::vector<TouchTarget> TouchTargets();

// Between the world of nodes and the screen: pixels from the bottom left.
Vec2 ToScreen(const Node& node, Vec2 point = {});
Vec2 FromScreen(const Node& node, Vec2 pixel);  // against the node's origin

}  // namespace engine
