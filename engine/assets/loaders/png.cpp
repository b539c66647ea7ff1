/*
 * Converts between PNG bytes and textures with libpng's simplified interface. Both directions pass
 * a negative row stride, which puts the lowest row first in memory, as in the JPEG code.
 */
#include "engine/assets/loaders/image.h"
#include "engine/image.h"

#include <png.h>
#include <stdexcept>

namespace engine {
namespace {

struct Png : png_image {
  // The library expects a zeroed structure with its version set before the first call.
  Png() : png_image{} { version = PNG_IMAGE_VERSION; }
  ~Png() { png_image_free(this); }
  Png(const Png&) = delete;
  Png& operator=(const Png&) = delete;
  void Check(int success) const {
    if (!success) throw std::runtime_error(message);
  }
};

}  // namespace

std::shared_ptr<Texture> DecodePng(std::span<const std::uint8_t> bytes) {
  Png png;
  png.Check(png_image_begin_read_from_memory(&png, bytes.data(), bytes.size()));
  // Set between the two reading steps, this makes the library convert any PNG to 8-bit RGBA.
  png.format = PNG_FORMAT_RGBA;
  auto picture = NewPicture(png.width, png.height);
  const int fromBottom = -picture->width * 4;
  png.Check(png_image_finish_read(&png, nullptr, picture->pixels.data(), fromBottom, nullptr));
  return picture;
}

std::vector<std::uint8_t> EncodePng(const Texture& picture) {
  Png png;
  png.width = png_uint_32(picture.width);
  png.height = png_uint_32(picture.height);
  png.format = picture.channels == 1 ? PNG_FORMAT_GRAY : PNG_FORMAT_RGBA;
  png.flags = PNG_IMAGE_FLAG_FAST;
  // An upper bound, so one write is enough; the call then sets `size` to the real length.
  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
  std::vector<std::uint8_t> bytes(size);
  const int fromBottom = -picture.width * picture.channels;
  png.Check(png_image_write_to_memory(&png, bytes.data(), &size, 0, picture.pixels.data(), fromBottom, nullptr));
  bytes.resize(size);
  return bytes;
}

}  // namespace engine
