#pragma once

#include "base/Tracked.h"

#include <string>

namespace engine {
class Picture;
}

// The pictures behind loading screens, from data/assets/GUI/Loading.

namespace LoadingTextureManager {
// By the player's rank or VIP level: StdLoading selects the pictures, StdLoading2 names them. The first one is the
// picture of the program's start.
void ShowPicture(const Ref<engine::Picture>& picture);

// The map of a battle, by its scene's name. A map without a picture leaves it hidden.
void ShowMap(const Ref<engine::Picture>& picture, const std::string& scene);
}  // namespace LoadingTextureManager

namespace LoadingTextureSetter {
// While the program starts and has no tables: any of those in loading_config.txt, and the same until the first loading
// screen has shown it.
void ShowPicture(const Ref<engine::Picture>& picture);
}  // namespace LoadingTextureSetter
