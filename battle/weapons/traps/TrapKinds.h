#pragma once

#include "battle/weapons/traps/BattleTrapBase.h"

// Creates the trap of a row of StdTrap; null if the row describes a bullet.
std::shared_ptr<BattleTrapBase> MakeTrap(const StdTrap& row);
