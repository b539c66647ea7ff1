#pragma once

#include "engine/component.h"

namespace engine {

// On what fills its parent: it stays in the middle and is no wider than this, so that on a very wide screen nothing
// stands far from the middle. On what is as high as its content: it is no higher than that, so that a window around a
// scroll view fits a short text and a long one. On what is as wide as its content: it is no narrower than that, so that
// buttons below each other look alike.
class WidthLimit : public Component {
public:
  static constexpr std::string_view kName = "WidthLimit";
  float widest = 1500, highest = 1500, narrowest = 0;  // units
  static void Describe(auto& v) {
    v("widest", &WidthLimit::widest);
    v("highest", &WidthLimit::highest);
    v("narrowest", &WidthLimit::narrowest);
  }
};

}  // namespace engine
