#pragma once

#include "engine/ui/shown.h"
#include "engine/ui/widget.h"

#include <vector>

namespace engine {

// Makes a node react to touches and the mouse. While disabled (`SetEnabled`) it lets them through to the widgets below.
// The events are passed to the node's `TouchHandler`s (engine/ui/touch_router.h).
class TouchArea : public Component {
public:
  static constexpr std::string_view kName = "TouchArea";
  Rect hole;  // a part, against the node's origin, that lets fingers through; none without a width
  static void Describe(auto& v) {
    v("ownSize", &TouchArea::ownSize_);
    v("size", &TouchArea::size_);
    v("center", &TouchArea::center_);
    v("hole", &TouchArea::hole);
  }

  // Relative to the node's origin. Without a size or centre of its own, it is the widget's area.
  Rect Area() const;
  Vec2 Size() const { return {Area().width, Area().height}; }
  Vec2 Center() const;
  void SetSize(Vec2 size);
  void SetCenter(Vec2 center);

private:
  bool ownSize_ = false;
  Vec2 size_, center_;
};

// A touch area that can be seen now, as far as the panels around it let it.
struct TouchTarget {
  TouchArea* area = nullptr;
  ShownWidget shown;
  bool Holds(Vec2 pixel, float rim = 0) const;  // also where it is missed by no more than `rim` units
};
// From the back to the front. Valid until the tree changes.
std::vector<TouchTarget> TouchTargets();
// The one that a finger reaches there; empty over free ground. The one that `holds` the finger already keeps it until
// it is clearly left.
Ref<TouchArea> TouchAt(Vec2 pixel, const Ref<TouchArea>& holds = {});

// Between a node's own units and the screen's pixels from the bottom left.
Vec2 ToScreen(const Node& node, Vec2 point = {});
Vec2 FromScreen(const Node& node, Vec2 pixel);

}  // namespace engine
