#include "ui/ScreenShot.h"

#include "base/Clock.h"
#include "base/Files.h"
#include "engine/assets/asset.h"
#include "engine/image.h"
#include "resources/ResourcesPathHelper.h"
#include "ui/textures/TextureScale.h"

std::string ScreenShot::SaveImageToPhoto() {
  constexpr float kWide = 1.8f;
  constexpr int kWidth = 1334;  // pixels
  const auto& read = Ins().read;
  const std::shared_ptr<engine::Texture> picture = read ? read() : nullptr;
  if (!picture) return {};
  if (picture->width > kWidth && float(picture->width) >= kWide * float(picture->height))
    TextureScale::Bilinear(*picture, kWidth, picture->height * kWidth / picture->width);
  const auto file = ResourcesPathHelper::PersistentDataPath() / "pictures" / (std::to_string(std::int64_t(Clock::UnixTime())) + ".png");
  GameUtil::CheckFolder(file);
  return GameUtil::SaveByteToFile(file, engine::EncodePng(*picture)) ? file.string() : std::string();
}
