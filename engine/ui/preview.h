#pragma once

#include "engine/node.h"

#include <string>

namespace engine {

// What a layout file gives in place of what code fills in, `sample=`; only a preview makes these.
class Sample : public Component {
public:
  static constexpr std::string_view kName = "Sample";
  std::string value;
  static void Describe(auto& v) { v("value", &Sample::value); }
};

// Whether layouts take them.
struct Samples {
  bool wanted = false;
};

// Makes a layout look as if code had filled it: with its samples, else with names in empty texts and pictures, and more
// copies of the first child in lists and grids. With `hidden`, hidden objects are visible too. Set Samples::wanted
// before the layout is created.
void FillPreview(Node& root, bool hidden);

}  // namespace engine
