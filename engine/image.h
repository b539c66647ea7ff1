#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace engine {

struct Texture;

// Reads a PNG or JPEG from memory, such as a downloaded picture. If it is neither, or damaged, the result is null and
// one log line names it. The game's own files are loaded through engine/assets/store.h instead.
std::shared_ptr<Texture> ReadImage(std::span<const std::uint8_t> bytes, std::string_view name);

std::vector<std::uint8_t> EncodePng(const Texture& picture);
std::vector<std::uint8_t> EncodeJpeg(const Texture& picture, int quality = 75);  // 1 … 100; drops alpha

}  // namespace engine
