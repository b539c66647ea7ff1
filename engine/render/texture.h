#pragma once

#include "engine/assets/asset.h"

#include <memory>

namespace engine {

// A picture for a camera to draw into. It comes from a pool and goes back when its last user drops it.
std::shared_ptr<RenderTexture> TakeRenderTexture(int width, int height);

}  // namespace engine
