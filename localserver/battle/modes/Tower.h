#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"

struct StdClimbingTower;

namespace localserver {

enum class FloorTask { Kill = 1, HoldOut, Protect, ProtectForATime, Leader };  // StdClimbingTower::BattleUItype

// Adds the enemies of this floor to a plan that has its map and its player (side 0): those that the tower's screen
// shows (StdClimbingTowerIntelligence), with the strength in data/server/missions.tsv, independent of the player.
void MakeFloor(Lobby& lobby, BattlePlan& plan, const StdClimbingTower& floor);

// The highest floor that the player has won, which includes all floors below.
Counter FloorsWon(const Player& player);
// Whether this is the player's highest elite floor: only that one gives rewards again.
bool IsRepeated(const Player& player, const StdClimbingTower& floor);

}  // namespace localserver
