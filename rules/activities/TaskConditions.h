#pragma once

#include "protocol/PROTO_TASKCOND.h"

#include <cstdint>

struct StdTaskComplete;

// What tasks ask for in battles: rows of StdTaskComplete. Clients show it with these rules, and the server pays by
// them.
namespace TaskConditions {

// Whether this statistic of a battle (an EBattleStat) counts for the condition.
bool Counts(const StdTaskComplete& condition, std::uint32_t stat);

// Some are known only after the whole battle, such as whether it was won.
bool IsSeenInBattle(const StdTaskComplete& condition);

// How much of StdTaskComplete::ConditionP1 is shown as 1: paid money is counted in cents.
constexpr std::int64_t UnitOf(std::int64_t completeCondition) {
  return completeCondition == PROTO_TASKCOND::ETaskCondType_Total_Recharge ? 100 : 1;
}

}  // namespace TaskConditions
