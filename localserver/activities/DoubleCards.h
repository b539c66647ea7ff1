#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"

#include <cstdint>

// Cards that make the next battles pay more.
namespace localserver::DoubleCards {

// Uses up one card of this kind. False if the player has none. `mode` (an EMatchMode) and `difficulty`: for cards that
// only count there; 0: cards that count everywhere.
bool Use(const Player& player, PROTO_DOUBLE_REWARD::emDoubleTyppe type, std::uint32_t mode = 0, int difficulty = 0);

}  // namespace localserver::DoubleCards
