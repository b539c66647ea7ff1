#pragma once

#include <memory>

namespace engine {
struct Texture;
}

// What all pictures for friends have in common. The server may switch the club's page and the microblog off.
namespace ShareManager {

bool GetMomentOnOff();
bool GetSinaOnOff();
bool GetTotalOnOff();  // one of them is there

std::shared_ptr<engine::Texture> GetQRCode();  // the way into the game; null: the server has told none

}  // namespace ShareManager
