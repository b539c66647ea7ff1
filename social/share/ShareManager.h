#pragma once

#include "state/social/share/ShareSwitches.h"

#include <memory>

namespace engine {
struct Texture;
}

// What all pictures for friends have in common.
namespace ShareManager {

std::shared_ptr<engine::Texture> GetQRCode();  // a link to the game; null: the server has sent none

}  // namespace ShareManager
