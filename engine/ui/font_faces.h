#pragma once

namespace engine {

// Countries write some ideographs differently. Module<FontFaces>() says how, from the first text on.
struct FontFaces {
  bool traditional = false;  // as in Taiwan, instead of the Chinese mainland
};

}  // namespace engine
