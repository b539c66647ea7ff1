#pragma once

#include "localserver/battle/BattlePlan.h"

namespace localserver {

// What somebody has done for his side, as one number.
int ScoreOf(const BattleResult::Of& of);

// Writes 1 to 3 into the reports of the three best of the battle.
void PlaceBest(BattleResult& result);

}  // namespace localserver
