#pragma once

#include "rules/economy/Prices.h"

// Whether the player can pay all of it. If not, shows what is missing and where to get it.
bool CanPayOrShowSources(const Items& price);
