#pragma once

#include "localserver/lobby/Player.h"

namespace localserver {

// Their commanders bring more points for strategy than before, on all of their pages.
void TellStrategyPoints(const Player& player);

}  // namespace localserver
