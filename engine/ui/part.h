#pragma once

#include "engine/node.h"

namespace engine {

// On the root of what came from another layout file. What lies inside is the business of the part's own class, so names
// may repeat there. A part that is a frame, with a `slot`, has none: it belongs to whoever stands on it.
class Part : public Component {
public:
  static constexpr std::string_view kName = "Part";
  static void Describe(auto&) {}
};

}  // namespace engine
