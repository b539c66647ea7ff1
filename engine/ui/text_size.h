#pragma once

#include <algorithm>

namespace engine {

// Letters have a height, and one of them fits the largest screen, whatever a file, text or tween asks for.
constexpr float SoundSize(float letters) { return letters >= 1 ? std::min(letters, 400.0f) : 1; }

}  // namespace engine
