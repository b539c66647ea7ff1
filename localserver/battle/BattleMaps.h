#pragma once

#include "localserver/battle/BattlePlan.h"

#include <filesystem>
#include <vector>

// What designers write in data/server/maps.tsv: the maps on which battles are fought.
namespace localserver::BattleMaps {

// Reports what a map lacks for one of its modes, and leaves that mode out.
std::vector<BattleMap> Read(const std::filesystem::path& file);
const std::vector<BattleMap>& All();
const BattleMap& Any(EBattleMode mode, std::uint32_t draw = 0);  // a random one on which this mode is played
const BattleMap* Find(std::uint32_t id);

}  // namespace localserver::BattleMaps
