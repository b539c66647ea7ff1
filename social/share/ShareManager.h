#pragma once

#include <memory>

namespace engine {
struct Texture;
}

// What all pictures for friends have in common. The server may switch the club's page and the microblog off.
namespace ShareManager {

bool GetMomentOnOff();
bool GetSinaOnOff();
bool GetTotalOnOff();  // at least one kind is enabled

std::shared_ptr<engine::Texture> GetQRCode();  // a link to the game; null: the server has sent none

}  // namespace ShareManager
