#pragma once

#include "localserver/lobby/Player.h"

namespace localserver {

// The paints that a player's vehicle wears: rows of StdPaint, one of each kind at most.
std::vector<std::uint32_t> WornBy(const Player& player, std::uint32_t vehicle);

// What others see of them: some look like another one.
std::vector<std::uint32_t> LooksOf(const Player& player, std::uint32_t vehicle);

}  // namespace localserver
