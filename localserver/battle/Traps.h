#pragma once

#include "localserver/battle/Battle.h"

namespace localserver {

// Lays what a row of StdTrap says, for as long as it says; TrapRules.cpp does what it does. Its id, or 0: no such row.
std::uint32_t LayTrap(Seat& owner, std::uint32_t stdTrap, const PROTO_ARENA_LOGIC::TPosition& at);

}  // namespace localserver
