#pragma once

#include "rules/economy/Prices.h"

#include <cstdint>

struct StdFundtask;
struct StdGrowthFund;

// Funds are bought once, and then pay back, task by task.
namespace Funds {

// StdGrowthFund::TheTemplate: each task also has a reward for players without the fund.
inline constexpr int kDouble = 1;

bool IsExtra(const StdFundtask& task);         // belongs to another task of the same goal, and only to buyers
bool IsForEverybody(const StdFundtask& task);  // its reward doesn't ask for the fund

// Whether the player's rank or VIP level allows the fund.
bool IsOpen(const StdGrowthFund& fund, std::uint32_t rank, std::uint32_t vip);

Items PriceOf(const StdGrowthFund& fund);  // nothing for what is sold for play money
Items RewardOf(const StdFundtask& task);

}  // namespace Funds
