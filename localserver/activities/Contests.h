#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"

namespace localserver {

// The points that a battle gives its players in the current contests (ContestFeature.cpp).
void CountForContests(Lobby& lobby, const BattleResult& result);

}  // namespace localserver
