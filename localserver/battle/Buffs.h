#pragma once

#include "localserver/battle/Battle.h"

namespace localserver {

// Gives a buff of StdScienceBuff for as long as its row says; BuffRules.cpp does what it does. The same one again only
// lasts longer. `side`: of the vehicle, from which it was hit. `strength`: in place of the row's propid1_par1.
void GiveBuff(Seat& on, const Seat& attacker, std::uint32_t stdBuff, std::uint32_t side = 0, float strength = 0);

}  // namespace localserver
