#pragma once

#include "engine/component.h"

namespace engine {

// On what fills its parent: it stays in the middle and is no wider than this, so that on a very wide screen nothing
// stands far from the middle.
class WidthLimit : public Component {
public:
  static constexpr std::string_view kName = "WidthLimit";
  float widest = 1500;  // units
  static void Describe(auto& v) { v("widest", &WidthLimit::widest); }
};

}  // namespace engine
