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

// Makes a layout look as if code had filled it: with its samples, else names stand in empty texts and pictures, and
// lists and grids get more of their first child. With `hidden` it also shows what waits to be shown. Samples must
// be wanted before the layout is made.
void FillPreview(Node& root, bool hidden);

}  // namespace engine
