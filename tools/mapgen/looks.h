#pragma once

#include "engine/math/types.h"

#include <string_view>

namespace mapgen {

constexpr int kGrounds = 4;  // textures that are mixed on a map's ground

// The landscape of a map, selected in its file: `land winter`. The default is a green valley.
struct Look {
  std::string_view name;
  const char* grounds[kGrounds];    // meadows; patches or paving or ice; roads and banks; steep ground
  engine::Color colors[kGrounds];   // their average colours
  float patches;                    // 0 … 1: share of the second ground texture
  float banks;                      // metres above the water up to which the third ground texture reaches
  float grass;                      // density of the grass, 0 … 1
  bool golden;                      // yellow grass
  bool snow;                        // snow on all upward surfaces
  engine::Color woods;              // distant slopes
  engine::Color feet[2], peaks[2];  // mountains: lower and upper slopes
  float snowLine;                   // metres above the water
  const char* trees[3];             // distant trees
};
const Look* FindLook(std::string_view name);

}  // namespace mapgen
