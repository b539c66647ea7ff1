#pragma once

#include <cstddef>
#include <string>

namespace localserver {

// A player's text as one line of limited length; empty if nothing readable is left.
std::string ChatLine(const std::string& text, std::size_t longest = 80);

// The same for the lobby, where lines show colours and links that only the game writes.
std::string LobbyLine(const std::string& text);

}  // namespace localserver
