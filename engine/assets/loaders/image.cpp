/*
 * Turns PNG or JPEG bytes into textures, with the decoder chosen by the first bytes and not by the
 * file's ending. LoadTexture decodes first, then applies the settings from the JSON file beside
 * the picture, or the defaults if there is none. NewPicture checks the size before it allocates.
 */
#include "engine/assets/loaders/image.h"

#include "engine/assets/store.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace engine {
namespace {

// Optional settings of a texture: "Star.png.json" beside "Star.png".
struct TextureSettings {
  Vec4 border;
  bool clamp = false, nearest = false, mipmaps = true;
  static void Describe(auto& v) {
    v("border", &TextureSettings::border);  // left, bottom, right, top in pixels
    v("clamp", &TextureSettings::clamp);
    v("nearest", &TextureSettings::nearest);
    v("mipmaps", &TextureSettings::mipmaps);
  }
};

std::shared_ptr<Asset> LoadTexture(const AssetFile& file) {
  auto texture = DecodeImage(file.bytes);
  TextureSettings settings;
  if (const auto* beside = file.files.Find(file.name + ".json"))
    ReadData({file.name, beside->place, beside->Read(), file.files, file.store},
             [&](const FieldInput& in) { ReadField(in, settings); });
  texture->border = settings.border;
  texture->wrap = settings.clamp ? TextureWrap::Clamp : TextureWrap::Repeat;
  texture->filter = settings.nearest ? TextureFilter::Nearest : TextureFilter::Smooth;
  texture->mipmaps = settings.mipmaps;
  return texture;
}

std::shared_ptr<Asset> Checkers() {
  auto texture = NewPicture(8, 8);
  texture->filter = TextureFilter::Nearest;
  for (std::size_t i = 0; i < 64; ++i) {
    // Squares of 2 × 2 pixels: i / 2 counts pairs of columns and i / 16 pairs of rows. Pixel 0
    // gives 0, dark; pixel 2 gives 1, bright; pixel 16, two rows down, gives 8 + 1 = 9, bright
    // again.
    const std::uint8_t bright = (i / 2 + i / 16) % 2 ? 255 : 40;
    const std::array<std::uint8_t, 4> color{bright, 0, bright, 255};
    std::ranges::copy(color, texture->pixels.begin() + std::ptrdiff_t(i * 4));
  }
  return texture;
}

}  // namespace

constinit const AssetKind Texture::kKind{"texture", {".png", ".jpg"}, &LoadTexture, &Checkers};

std::shared_ptr<Texture> DecodeImage(std::span<const std::uint8_t> bytes) {
  constexpr std::array<std::uint8_t, 4> kPng{0x89, 'P', 'N', 'G'};
  constexpr std::array<std::uint8_t, 3> kJpeg{0xFF, 0xD8, 0xFF};
  const auto starts = [bytes](const auto& with) {
    // The length is compared first, because first() beyond the end is undefined.
    return bytes.size() >= with.size() && std::ranges::equal(bytes.first(with.size()), with);
  };
  if (starts(kPng)) return DecodePng(bytes);
  if (starts(kJpeg)) return DecodeJpeg(bytes);
  throw std::runtime_error("neither a PNG nor a JPEG picture");
}

std::shared_ptr<Texture> NewPicture(std::int64_t width, std::int64_t height) {
  constexpr std::int64_t kMost = 8192;  // pixels a side
  // The sides come in 64 bits, so an unsigned 32-bit width from a file can't turn negative on the
  // way. The limit also keeps the product below in range: at most 8192 × 8192 × 4 bytes, 256 MiB.
  if (width < 1 || height < 1 || width > kMost || height > kMost) throw std::runtime_error("impossible picture size");
  auto picture = std::make_shared<Texture>();
  picture->width = int(width);
  picture->height = int(height);
  picture->pixels.resize(std::size_t(width * height) * 4);
  return picture;
}

}  // namespace engine
