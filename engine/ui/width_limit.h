#pragma once

#include "engine/component.h"

namespace engine {

// On what fills its parent: it stays in the middle and is no wider than this, so that on a very wide screen nothing
// stands far from the middle. On what is as high as its content: it is no higher than that, so that a window around a
// scroll view fits a short text and a long one.
class WidthLimit : public Component {
public:
  static constexpr std::string_view kName = "WidthLimit";
  float widest = 1500, highest = 1500;  // units
  static void Describe(auto& v) {
    v("widest", &WidthLimit::widest);
    v("highest", &WidthLimit::highest);
  }
};

}  // namespace engine
