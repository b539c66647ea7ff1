#pragma once

#include "engine/math/types.h"

#include <span>
#include <vector>

// Nothing in the game uses this.
namespace TextureAtlasHelper {

// Places rectangles of these sizes side by side in a square. `results` gets their places, in the order of the sizes;
// `width` and `height` grow to the square's sides, a power of two. False, without results, when that needs more than
// `maxSize`.
bool GeneratTextureAtlas(int maxSize, std::vector<engine::Rect>& results, std::span<const engine::Vec2> sizes,
                         int& width, int& height);

}  // namespace TextureAtlasHelper
