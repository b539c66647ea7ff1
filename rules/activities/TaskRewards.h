#pragma once

#include "rules/economy/Prices.h"

#include <cstdint>

struct StdTaskDaily;

// What a task of the day brings to somebody of this military rank: its rewards for everybody, then those of the rank.
Items RewardsOf(const StdTaskDaily& task, std::int64_t rank);
