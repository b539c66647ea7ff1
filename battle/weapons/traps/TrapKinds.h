#pragma once

#include "battle/weapons/traps/BattleTrapBase.h"

// What a row of StdTrap makes; null for those that are a bullet.
std::shared_ptr<BattleTrapBase> MakeTrap(const StdTrap& row);
