#pragma once

#include "localserver/lobby/Player.h"

namespace localserver {

// His commanders bring more points for strategy than before, on all of his pages.
void TellStrategyPoints(const Player& player);

}  // namespace localserver
