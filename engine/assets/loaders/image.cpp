#include "engine/assets/loaders/image.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace engine {

std::shared_ptr<Texture> DecodeImage(std::span<const std::uint8_t> bytes) {
  constexpr std::array<std::uint8_t, 4> kPng{0x89, 'P', 'N', 'G'};
  constexpr std::array<std::uint8_t, 3> kJpeg{0xFF, 0xD8, 0xFF};
  const auto starts = [bytes](const auto& with) {
    return bytes.size() >= with.size() && std::ranges::equal(bytes.first(with.size()), with);
  };
  if (starts(kPng)) return DecodePng(bytes);
  if (starts(kJpeg)) return DecodeJpeg(bytes);
  throw std::runtime_error("neither a PNG nor a JPEG picture");
}

std::shared_ptr<Texture> NewPicture(std::int64_t width, std::int64_t height) {
  constexpr std::int64_t kMost = 8192;  // pixels a side
  if (width < 1 || height < 1 || width > kMost || height > kMost) throw std::runtime_error("impossible picture size");
  auto picture = std::make_shared<Texture>();
  picture->width = int(width);
  picture->height = int(height);
  picture->pixels.resize(std::size_t(width * height) * 4);
  return picture;
}

}  // namespace engine
