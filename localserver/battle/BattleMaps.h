#pragma once

#include "localserver/battle/BattlePlan.h"

#include <filesystem>
#include <vector>

// What designers write in data/server/maps.tsv: the maps on which battles are fought.
namespace localserver::BattleMaps {

// Reports what a map lacks for one of its modes, and leaves that mode out.
std::vector<BattleMap> Read(const std::filesystem::path& file);
// `folder`: the server's `World::Options::data`. Its maps are read once.
const std::vector<BattleMap>& All(const std::filesystem::path& folder = "data/server");
// A random one on which this mode is played.
const BattleMap& Any(EBattleMode mode, std::uint32_t draw = 0, const std::filesystem::path& folder = "data/server");
const BattleMap* Find(std::uint32_t id, const std::filesystem::path& folder = "data/server");

}  // namespace localserver::BattleMaps
