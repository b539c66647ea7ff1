#pragma once

#include "core/state/RunDatas.h"

#include <functional>
#include <memory>
#include <string>

namespace engine {
struct Texture;
}

// Pictures of the whole screen, for players who want to show others what they see.
struct ScreenShot : RunDatas<ScreenShot> {
  // The last frame as it was drawn. Whoever has the display fills it in.
  std::function<std::shared_ptr<engine::Texture>()> read;

  // Into the player's folder, as PNG; very wide ones become smaller. Its path, or nothing when that failed.
  static std::string SaveImageToPhoto();
};
