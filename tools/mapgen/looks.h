#pragma once

#include "engine/math/types.h"

#include <string_view>

namespace mapgen {

constexpr int kGrounds = 4;  // pictures that a map's ground is mixed of

// The landscape of a map, selected in its file: `land winter`. Without that line it is a green valley.
struct Look {
  std::string_view name;
  const char* grounds[kGrounds];    // meadows; patches or paving or ice; roads and banks; steep ground
  engine::Color colors[kGrounds];   // their means
  float patches;                    // 0 … 1: the share of the second ground
  float banks;                      // metres above the water up to which the third reaches
  float grass;                      // how densely it grows, of 1
  bool golden;                      // the grass
  bool snow;                        // on whatever looks up
  engine::Color woods;              // far slopes
  engine::Color feet[2], peaks[2];  // of the mountains, and above
  float snowLine;                   // metres above the water
  const char* trees[3];             // far away
};
const Look* FindLook(std::string_view name);

}  // namespace mapgen
