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

// The rewards of a victory besides experience and silver: exactly the lists of StdPveMode that the mode's screen shows.
// The first victory of each difficulty gives more. `finds`: multiplier of the normal ones, 0 when today's limit is
// reached.
void FindInMission(const Player& player, const BattleResult& result, int finds, PROTO_ARENA_LOGIC::TRoleReport& report);

// The rewards of endless mode: the lists of StdEndlessModeReward up to the last wave that was reached. First-time
// rewards are given once, the others only with `finds`.
bool ReachesFinds(const BattleResult& result);
void FindInWaves(const Player& player, const BattleResult& result, bool finds, BattleResult::Of& of);

// The target that must be protected on this level, in the seat after all others.
void AddTarget(BattlePlan& plan, std::size_t enemies, const Place& at);
void LeaveTargetAlone(BattlePlan& plan);  // removes its driver, once all seats have theirs

void ScalePoints(VehicleInfo& vehicle, int percent);  // its hit points
void ScaleEnemies(BattlePlan& plan);                  // sets their strength from the level
Place OnTheRoad(const BattleMap& map, std::size_t point);
void NoteTimes(Lobby& lobby, BattleResult& result, const std::string& board);

}  // namespace localserver
