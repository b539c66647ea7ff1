#pragma once

#include "localserver/battle/BattlePlan.h"

#include <random>
#include <string>

namespace localserver {

// Puts a computer player on every seat without a role: behaviour, name, and aiming skill. `rank`: the players'.
void MakeOpponents(BattlePlan& plan, int rank, std::mt19937& random);

// The file of the graph that drives a vehicle of this side, for a client of that side: graphs see friend and enemy from
// their player's side. "attack.enemy.B"
std::string GraphFile(const std::string& graph, std::uint32_t camp, std::uint32_t playersCamp);

}  // namespace localserver
