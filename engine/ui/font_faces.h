#pragma once

namespace engine {

// Some ideographs look different in each country. Module<FontFaces>() selects the variant; set it before the first
// text.
struct FontFaces {
  bool traditional = false;  // as in Taiwan, instead of the Chinese mainland
};

}  // namespace engine
