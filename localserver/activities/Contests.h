#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"

namespace localserver {

// What a battle brings its players in the contests that run (ContestFeature.cpp).
void CountForContests(Lobby& lobby, const BattleResult& result);

}  // namespace localserver
