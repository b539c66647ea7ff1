#pragma once

#include "engine/node.h"

#include <string>

namespace engine {

// What a layout file says about an object and the content that code fills in. Only previews and tests make these.
class Sample : public Component {
public:
  static constexpr std::string_view kName = "Sample";
  std::string value;      // `sample=`: shown in its place
  bool optional = false;  // there may be none
  bool unseen = false;    // by the tests
  std::string origin;     // its path in the layout, which copies of it share
  static void Describe(auto& v) {
    v("value", &Sample::value);
    v("optional", &Sample::optional);
    v("unseen", &Sample::unseen);
    v("origin", &Sample::origin);
  }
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
