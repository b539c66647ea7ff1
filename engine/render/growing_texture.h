#pragma once

#include "engine/assets/asset.h"

namespace engine {

// A picture that fills from the bottom up. The display takes only the rows that are new.
struct GrowingTexture : Texture {
  int finished = 0;  // rows below this one no longer change
  int begun = 0;     // rows from this one on are still empty
};

}  // namespace engine
