#pragma once

#include "protocol/PROTO_TASKCOND.h"

#include <algorithm>
#include <cstdint>
#include <vector>

struct StdTaskComplete;

// What tasks ask for in battles: rows of StdTaskComplete. Clients show it with these rules, and the server pays by
// them.
namespace TaskConditions {

// Those of a task, from a row with the columns completeID1 and so on: all must be met. 0 is none, and ends the list.
template <class Row> std::vector<std::int32_t> Of(const Row& task) {
  std::vector<std::int32_t> all{task.completeID1, task.completeID2, task.completeID3};
  if constexpr (requires { task.completeID5; }) all.insert(all.end(), {task.completeID4, task.completeID5});
  std::fill(std::ranges::find(all, 0), all.end(), 0);
  return all;
}

// Whether this statistic of a battle (an EBattleStat) counts for the condition.
bool Counts(const StdTaskComplete& condition, std::uint32_t stat);

// Some are known only after the whole battle, such as whether it was won.
bool IsSeenInBattle(const StdTaskComplete& condition);

// How much of StdTaskComplete::ConditionP1 is shown as 1: paid money is counted in cents.
constexpr std::int64_t UnitOf(std::int64_t completeCondition) {
  return completeCondition == PROTO_TASKCOND::ETaskCondType_Total_Recharge ? 100 : 1;
}

}  // namespace TaskConditions
