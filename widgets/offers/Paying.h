#pragma once

#include "rules/economy/Prices.h"

// Whether the player has all of it. If not, they are told what is missing and where to get it.
bool PaysOrHears(const Items& price);
