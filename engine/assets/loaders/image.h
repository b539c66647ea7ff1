#pragma once

#include "engine/assets/asset.h"

#include <memory>
#include <span>

// Decoders of single image formats. All throw std::runtime_error on damage; see engine/image.h for one that doesn't.
namespace engine {

std::shared_ptr<Texture> DecodeImage(std::span<const std::uint8_t> bytes);  // PNG or JPEG, by its first bytes
std::shared_ptr<Texture> DecodePng(std::span<const std::uint8_t> bytes);
std::shared_ptr<Texture> DecodeJpeg(std::span<const std::uint8_t> bytes);

// A texture of that size for the decoders to fill. A few damaged bytes may claim any size, so it has a limit.
std::shared_ptr<Texture> NewPicture(std::int64_t width, std::int64_t height);

}  // namespace engine
