#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"

namespace localserver {

// The mode in which each side defends a building and attacks the other's. Adds the buildings to a plan that has its map
// and all vehicles, and assigns attack or defence to the computer players.
void MakeBases(Lobby& lobby, BattlePlan& plan, int rank);

}  // namespace localserver
