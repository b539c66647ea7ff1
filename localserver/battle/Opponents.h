#pragma once

#include "localserver/battle/BattlePlan.h"

#include <random>
#include <string>

namespace localserver {

// Turns every seat without a role into a computer player with behaviour, name and aiming skill. `rank`: of the players.
void MakeOpponents(BattlePlan& plan, int rank, std::mt19937& random);

// The file of the AI graph for a vehicle of `camp`, on the client of a player in `playersCamp`: graphs see friends and
// enemies from that player's side. "attack.enemy.B"
std::string GraphFile(const std::string& graph, std::uint32_t camp, std::uint32_t playersCamp);

}  // namespace localserver
