#pragma once

#include "localserver/lobby/Player.h"

namespace localserver {

// Their commanders contribute more points to strategy than before, on all of their pages.
void TellStrategyPoints(const Player& player);

}  // namespace localserver
