#pragma once

#include "localserver/battle/BattlePlan.h"

#include <vector>

// What designers write in data/server/maps.tsv: the maps on which battles are fought.
namespace localserver::BattleMaps {

const std::vector<BattleMap>& All();
const BattleMap& Any(EBattleMode mode, std::uint32_t draw = 0);  // a random one on which this mode is played
const BattleMap* Find(std::uint32_t id);

}  // namespace localserver::BattleMaps
