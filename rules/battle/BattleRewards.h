#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"

#include <algorithm>
#include <cstdint>

// The total of a currency that a battle gives, as the server pays it and the result adds it up. Multipliers apply to
// the whole.
inline std::int64_t TotalOf(const PROTO_ARENA_LOGIC::TCurrencyReward& reward) {
  std::int64_t total =
      std::int64_t(reward.base) * std::max(1, int(reward.beilv)) + reward.mvp + reward.vip + reward.stat;
  for (const auto& bonus : reward.bonus) total += bonus.amount;
  return total;
}
