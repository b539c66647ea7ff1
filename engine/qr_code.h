#pragma once

#include <memory>
#include <optional>
#include <string>

namespace engine {

struct Texture;

// A picture of this many pixels, without the white margin that a code needs around it. Null if the text is too long.
std::shared_ptr<Texture> MakeQrCode(const std::string& text, int size = 256);

// The text of the first code in a picture. Any thread may ask.
std::optional<std::string> ReadQrCode(const Texture& picture);

}  // namespace engine
