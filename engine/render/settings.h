#pragma once

#include "engine/render/frame_list.h"

#include <optional>

namespace engine {

// What holds for every picture; the quality options choose it: Module<RenderSettings>().
struct RenderSettings {
  bool shadows = true;
  float shadowDistance = 70;         // metres from its centre to where shadows end
  std::optional<Vec3> shadowCenter;  // none: in front of the first camera
  float detail = 1;                  // below 1, small objects disappear at a shorter distance
  bool fog = true;
  float scale = 1;  // of the pictures' width and height against the screen's
};

// Light, fog and lightmaps of the active scene; can be changed at any time. Global shader values are in
// Module<ShaderGlobals>().
Surroundings& SceneSurroundings();

}  // namespace engine
