#pragma once

#include <cstddef>
#include <string>

namespace localserver {

// What a player has written, as one line of at most so many characters; empty when there is nothing to read.
std::string ChatLine(const std::string& text, std::size_t longest = 80);

// The same for the lobby, where lines show colours and links that only the game writes.
std::string LobbyLine(const std::string& text);

}  // namespace localserver
