#pragma once

#include "localserver/lobby/Player.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"

// Cards that make the next battles pay more.
namespace localserver::DoubleCards {

// Uses up one of that kind. False when the player has none.
bool Use(const Player& player, PROTO_DOUBLE_REWARD::emDoubleTyppe type);

}  // namespace localserver::DoubleCards
