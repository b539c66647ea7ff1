#pragma once

#include "rules/economy/Prices.h"

#include <cstdint>

struct StdTaskDaily;

// The rewards of a daily task for a player of this military rank: those for all ranks, then those of the rank.
Items RewardsOf(const StdTaskDaily& task, std::int64_t rank);
