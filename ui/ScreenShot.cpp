/*
 * Takes the last frame through the `read` hook and prepares it for its use: Take limits very wide
 * pictures, SaveImageToPhoto writes a PNG, and ForClub makes a small JPEG. Without the hook Take
 * gives null.
 */
#include "ui/ScreenShot.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "engine/assets/asset.h"
#include "engine/image.h"
#include "resources/ResourcesPathHelper.h"
#include "ui/textures/TextureScale.h"

namespace {
constexpr int kWidth = 1334;  // pixels

void Shrink(engine::Texture& picture) {
  // Multiplies before it divides, since these are whole numbers: 2400 by 1080 becomes 1334 by 600.
  TextureScale::Bilinear(picture, kWidth, picture.height * kWidth / picture.width);
}
}  // namespace

std::shared_ptr<engine::Texture> ScreenShot::Take() {
  constexpr float kWide = 1.8f;
  const auto& read = Ins().read;
  const std::shared_ptr<engine::Texture> picture = read ? read() : nullptr;
  // 2400 by 1080 has a ratio of about 2.2 and shrinks; 1920 by 1080 has 1.78 and keeps its size.
  if (picture && picture->width > kWidth && float(picture->width) >= kWide * float(picture->height)) Shrink(*picture);
  return picture;
}

std::string ScreenShot::SaveImageToPhoto(const engine::Texture& picture) {
  const auto file = ResourcesPathHelper::PersistentDataPath() / "pictures" /
                    (std::to_string(std::int64_t(Clock::UnixTime())) + ".png");
  GameUtil::CheckFolder(file);
  return GameUtil::SaveByteToFile(file, engine::EncodePng(picture)) ? file.string() : std::string();
}

std::vector<std::uint8_t> ScreenShot::ForClub(engine::Texture& picture) {
  constexpr std::size_t kMost = 300 * 1024;
  if (picture.width > kWidth) Shrink(picture);
  std::vector<std::uint8_t> bytes;
  // Tries the qualities 85, 70, 55, 40 and 25 until one gives at most 307,200 bytes; 25 is the
  // last, whatever its size.
  for (int quality = 85; quality > 10 && (bytes.empty() || bytes.size() > kMost); quality -= 15)
    bytes = engine::EncodeJpeg(picture, quality);
  return bytes;
}
