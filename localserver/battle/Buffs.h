#pragma once

#include "localserver/battle/Battle.h"

namespace localserver {

inline constexpr std::uint32_t kTornTrack = 1001;  // StdScienceBuff: a torn track or a thrown wheel

// Gives a buff of StdScienceBuff for the duration in its row; BuffRules.cpp implements the effects. The same buff again
// only extends it. `side`: of the vehicle, from which it was hit. `strength`: replaces the row's propid1_par1.
void GiveBuff(Seat& on, const Seat& attacker, std::uint32_t stdBuff, std::uint32_t side = 0, float strength = 0);

}  // namespace localserver
