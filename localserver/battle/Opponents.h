#pragma once

#include "localserver/battle/BattlePlan.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <random>
#include <string>

namespace localserver {

// Turns every seat without a role into a computer player with behaviour, name and aiming skill. `rank`: of the players.
// `data`: the server's `World::Options::data`. Returns the side of all players, if its enemies aim worse than its
// friends (data/server/aim.tsv): who joins late must be on it, too.
std::optional<std::uint32_t> MakeOpponents(BattlePlan& plan, int rank, std::mt19937& random,
                                           const std::filesystem::path& data = "data/server");

// New names for those who are called like a player of this server: friends would take them for that player.
void RenameOpponents(BattlePlan& plan, std::mt19937& random, const std::function<bool(const std::string&)>& isPlayer,
                     const std::filesystem::path& data = "data/server");

// The file of the AI graph for a vehicle of `camp`, on the client of a player in `playersCamp`: graphs see friends and
// enemies from that player's side. "attack.enemy.B"
std::string GraphFile(const std::string& graph, std::uint32_t camp, std::uint32_t playersCamp);

}  // namespace localserver
