#pragma once

#include "protocol/PROTO_ARENA_LOGIC.h"

#include <algorithm>
#include <cstdint>

// The total of a currency that a battle gives, as the server pays it and the result adds it up.
inline std::int64_t TotalOf(const PROTO_ARENA_LOGIC::TCurrencyReward& reward) {
  return std::int64_t(reward.base) * std::max(1, int(reward.beilv)) + reward.mvp + reward.vip + reward.stat;
}

// The name of the part that a victory adds. It belongs to the pay, and is no bonus.
inline constexpr const char* kVictoryPart = "ID_BattleVictoryAward";

// The parts of `stat` that have a name.
inline std::int64_t NamedPartsOf(const PROTO_ARENA_LOGIC::TCurrencyReward& reward) {
  std::int64_t sum = 0;
  for (const auto& bonus : reward.bonus) sum += bonus.amount;
  return sum;
}

// The pay of a battle without bonuses: what "double" doubles, and percentages are shares of.
inline std::int64_t WithoutBonuses(const PROTO_ARENA_LOGIC::TCurrencyReward& reward) {
  std::int64_t pay = TotalOf(reward) - reward.vip - NamedPartsOf(reward);
  for (const auto& bonus : reward.bonus)
    if (bonus.name == kVictoryPart) pay += bonus.amount;
  return pay;
}
