#pragma once

#include "engine/node.h"

namespace engine {

// On the root of an inserted layout file. Its objects belong to the part's own class, so names may repeat there.
// Frames, which are parts with a `slot`, have none: their objects belong to the screen.
class Part : public Component {
public:
  static constexpr std::string_view kName = "Part";
  static void Describe(auto&) {}
};

}  // namespace engine
