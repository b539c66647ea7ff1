#pragma once

#include "localserver/battle/Battle.h"

namespace localserver {

// Places a trap of StdTrap for the duration in its row; TrapRules.cpp implements the effects. `blast`: how far it
// reaches, in metres; 0: as in its row. Returns its id, or 0: no such row.
std::uint32_t LayTrap(Seat& owner, std::uint32_t stdTrap, const PROTO_ARENA_LOGIC::TPosition& at, float blast = 0);

inline constexpr std::uint32_t kDecoys = 10007;  // StdTrap
bool HasDecoys(const Seat& seat);                // missiles miss a vehicle as long as it throws them

}  // namespace localserver
