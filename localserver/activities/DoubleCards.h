#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"

#include <cstdint>

// Cards that make the next battles pay more.
namespace localserver::DoubleCards {

// Uses up one of that kind. False when the player has none. `mode`: one of those that count only there (an EMatchMode),
// as hard as it was; 0: one that counts everywhere.
bool Use(const Player& player, PROTO_DOUBLE_REWARD::emDoubleTyppe type, std::uint32_t mode = 0, int difficulty = 0);

}  // namespace localserver::DoubleCards
