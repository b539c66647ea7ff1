/*
 * Draws text as a QR code with libqrencode and reads one from a picture with ZBar. Textures hold
 * their bottom row first while both libraries start at the top, so each function flips the rows.
 */
#include "engine/qr_code.h"

#include "engine/assets/asset.h"

#include <qrencode.h>
#include <zbar.h>

#include <vector>

namespace engine {

std::shared_ptr<Texture> MakeQrCode(const std::string& text, int size) {
  const std::unique_ptr<QRcode, void (*)(QRcode*)> code(
      QRcode_encodeString(text.c_str(), 0, QR_ECLEVEL_L, QR_MODE_8, 1), QRcode_free);
  if (!code) return nullptr;
  auto picture = std::make_shared<Texture>();
  picture->width = picture->height = size;
  picture->filter = TextureFilter::Nearest;
  picture->mipmaps = false;
  picture->pixels.reserve(std::size_t(size) * std::size_t(size) * 4);
  for (int y = size - 1; y >= 0; --y)
    for (int x = 0; x < size; ++x) {
      // Scales by whole-number division: with 21 modules on 256 pixels, x = 12 gives module 0, 13
      // gives 1 and 255 gives 20. The lowest bit of a module is its colour.
      const bool dark = code->data[y * code->width / size * code->width + x * code->width / size] & 1;
      const std::uint8_t level = dark ? 0 : 255;
      picture->pixels.insert(picture->pixels.end(), {level, level, level, 255});
    }
  return picture;
}

std::optional<std::string> ReadQrCode(const Texture& picture) {
  const auto width = unsigned(picture.width), height = unsigned(picture.height);
  if (picture.channels != 4 || picture.pixels.size() < std::size_t(width) * height * 4) return {};
  std::vector<std::uint8_t> grey(std::size_t(width) * height);
  for (unsigned y = 0; y < height; ++y)
    for (unsigned x = 0; x < width; ++x) {
      const std::uint8_t* pixel = &picture.pixels[(std::size_t(height - 1 - y) * width + x) * 4];
      // Green counts twice; the sum is at most 1020, so the result fits a byte.
      grey[std::size_t(y) * width + x] = std::uint8_t((pixel[0] + 2 * pixel[1] + pixel[2]) / 4);
    }
  zbar::ImageScanner scanner;
  // Switches every kind of code off, so that only QR codes are found.
  scanner.set_config(zbar::ZBAR_NONE, zbar::ZBAR_CFG_ENABLE, 0);
  scanner.set_config(zbar::ZBAR_QRCODE, zbar::ZBAR_CFG_ENABLE, 1);
  zbar::Image image(width, height, "Y800", grey.data(), grey.size());
  if (scanner.scan(image) < 1) return {};
  return image.symbol_begin()->get_data();
}

}  // namespace engine
