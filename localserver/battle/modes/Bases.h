#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"

namespace localserver {

// The battle in which both sides have a building to keep and one to destroy. Adds these to a plan that has its map and
// all vehicles, and tells those of the game which of them attack and which defend.
void MakeBases(Lobby& lobby, BattlePlan& plan, int rank);

}  // namespace localserver
