#pragma once

#include "localserver/battle/BattlePlan.h"
#include "localserver/lobby/Lobby.h"
#include "localserver/lobby/Player.h"

namespace localserver {

int DifficultyOf(Lobby& lobby, const BattleResult& result);  // 1 to 3

bool IsMission(EMatchMode mode);  // convoys, defences and the endless mode: players together against the computer

// `level`: a difficulty from 1 to 3, or a floor of the tower.
MissionLevel LevelOf(const Lobby& lobby, EMatchMode mode, int level);

// Completes a plan that has its map, mode, difficulty and players (side 0): adds allies, enemies and the target.
// `rank`: of the players.
void MakeMission(Lobby& lobby, BattlePlan& plan, int rank);

// The rewards of a victory besides experience and silver: exactly the lists of StdPveMode that the mode's screen shows.
// The first victory of each difficulty gives more. `finds`: multiplier of the normal rewards; 0 after today's limit.
void FindInMission(const Player& player, const BattleResult& result, int finds, PROTO_ARENA_LOGIC::TRoleReport& report);

// The rewards of endless mode: the lists of StdEndlessModeReward up to the last wave that was reached. First-time
// rewards are given once, the others only with `finds`.
bool ReachesFinds(const BattleResult& result);
void FindInWaves(const Player& player, const BattleResult& result, bool finds, BattleResult::Of& of);

// Adds the level's target to protect, in the last seat.
void AddTarget(BattlePlan& plan, std::size_t enemies, const Place& at);
void LeaveTargetAlone(BattlePlan& plan);  // removes its driver, after all seats have got one

void ScalePoints(VehicleInfo& vehicle, int percent);  // its hit points
void ScaleEnemies(BattlePlan& plan);                  // sets their strength from the level
Place OnTheRoad(const BattleMap& map, std::size_t point);
void NoteTimes(Lobby& lobby, BattleResult& result, const std::string& board);

}  // namespace localserver
