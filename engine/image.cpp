#include "engine/image.h"

#include "base/Guard.h"
#include "engine/assets/loaders/image.h"

namespace engine {

std::shared_ptr<Texture> ReadImage(std::span<const std::uint8_t> bytes, std::string_view name) {
  std::shared_ptr<Texture> picture;
  Guard(name, [&] { picture = DecodeImage(bytes); });
  return picture;
}

}  // namespace engine
