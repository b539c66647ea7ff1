#pragma once

#include "localserver/lobby/Player.h"

namespace localserver {

// The paints on a player's vehicle: rows of StdPaint, at most one of each kind.
std::vector<std::uint32_t> WornBy(const Player& player, std::uint32_t vehicle);

// The same as shown to players: some paints look like another one.
std::vector<std::uint32_t> LooksOf(const Player& player, std::uint32_t vehicle);

}  // namespace localserver
