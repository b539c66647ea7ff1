#pragma once

#include "engine/render/frame_list.h"

#include <optional>

namespace engine {

// What holds for every picture; the quality options choose it: Module<RenderSettings>().
struct RenderSettings {
  bool shadows = true;
  float shadowDistance = 70;         // metres from its centre to where shadows end
  std::optional<Vec3> shadowCenter;  // none: in front of the first camera
  float detail = 1;                  // below 1, small things vanish from the picture earlier
  bool fog = true;
  float scale = 1;  // of the pictures' width and height against the screen's
};

// Light, air and lightmaps of the active scene; free to change at any time. Shader values for everything lie in
// Module<ShaderGlobals>().
Surroundings& SceneSurroundings();

}  // namespace engine
