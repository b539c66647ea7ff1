#pragma once

#include <cstddef>
#include <string>

namespace localserver {

// What a player has written, as one line of at most so many characters; empty when there is nothing to read.
std::string ChatLine(const std::string& text, std::size_t longest = 80);

}  // namespace localserver
