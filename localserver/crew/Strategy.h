#pragma once

#include "localserver/lobby/Player.h"

namespace localserver {

// Sends the number of strategy points, which the player's commanders determine.
void SendStrategyPoints(const Player& player);

}  // namespace localserver
