#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"

namespace localserver {

// The battle in which each side defends a building and attacks the other's. Adds these to a plan that has its map and
// all vehicles, and tells computer players whether they attack or defend.
void MakeBases(Lobby& lobby, BattlePlan& plan, int rank);

}  // namespace localserver
