#pragma once

#include "core/state/RunDatas.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {
struct Texture;
}

// Screenshots, for players who want to share them.
struct ScreenShot : RunDatas<ScreenShot> {
  // The last frame as it was drawn. Set by the owner of the display.
  std::function<std::shared_ptr<engine::Texture>()> read;

  static std::shared_ptr<engine::Texture> Take();  // very wide ones become smaller; null: there is no display
  // Into the player's folder, as PNG. Its path, or nothing when that failed.
  static std::string SaveImageToPhoto(const engine::Texture& picture);
  // A JPEG within the server's size limit; `picture` is scaled down to match.
  static std::vector<std::uint8_t> ForClub(engine::Texture& picture);
};
