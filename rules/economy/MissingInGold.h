#pragma once

#include "rules/economy/Prices.h"

#include <functional>

// The price for players who lack materials: they pay gold for those that have a price (StdItem).
Items MissingInGold(const Items& price, const std::function<std::int64_t(std::uint32_t item)>& has);
