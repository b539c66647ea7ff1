#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"

struct StdClimbingTower;

namespace localserver {

enum class FloorTask { Kill = 1, HoldOut, Protect, ProtectForATime, Leader };  // StdClimbingTower::BattleUItype

// Adds to a plan that has its map and its player (side 0) what awaits him on this floor: the enemies that the tower's
// screen shows (StdClimbingTowerIntelligence), as strong as data/server/missions.tsv says, whoever comes.
void MakeFloor(Lobby& lobby, BattlePlan& plan, const StdClimbingTower& floor, int rank);

}  // namespace localserver
