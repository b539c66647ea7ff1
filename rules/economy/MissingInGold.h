#pragma once

#include "rules/economy/Prices.h"

#include <functional>

// The price for somebody who lacks materials: those that can be bought at once they pay in gold.
Items MissingInGold(const Items& price, const std::function<std::int64_t(std::uint32_t item)>& has);
