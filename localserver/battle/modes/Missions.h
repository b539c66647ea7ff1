#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Player.h"

namespace localserver {

int DifficultyOf(Lobby& lobby, const BattleResult& result);  // 1 to 3

bool IsMission(EMatchMode mode);  // played together against the computer: convoys, defences, the endless mode

MissionLevel LevelOf(const Lobby& lobby, EMatchMode mode, int level);  // a difficulty from 1 to 3, or a floor

// Adds to a plan that has its map, mode, difficulty and players (side 0) what else takes part: friends, enemies, and
// what it is about. `rank`: of the players.
void MakeMission(Lobby& lobby, BattlePlan& plan, int rank);

// What a victory there brings besides experience and silver: exactly the lists of StdPveMode that the mode's screen
// shows. The first one of each difficulty brings more. `finds`: how many times the former, 0 when they have had
// today's.
void FindInMission(const Player& player, const BattleResult& result, int finds, PROTO_ARENA_LOGIC::TRoleReport& report);

// What the endless mode brings besides: the lists of StdEndlessModeReward up to the wave that was reached. Those for
// the first time come once, the others only with `finds`.
bool ReachesFinds(const BattleResult& result);
void FindInWaves(const Player& player, const BattleResult& result, bool finds, BattleResult::Of& of);

// What its level says must be protected from so many enemies. It stands in the seat behind all others.
void AddTarget(BattlePlan& plan, std::size_t enemies, const Place& at);
void LeaveTargetAlone(BattlePlan& plan);  // nobody sits in it: once all seats have their drivers

void ScalePoints(VehicleInfo& vehicle, int percent);  // its hit points
void ScaleEnemies(BattlePlan& plan);                  // theirs, as the level says
Place OnTheRoad(const BattleMap& map, std::size_t point);
void NoteTimes(Lobby& lobby, BattleResult& result, const std::string& board);

}  // namespace localserver
