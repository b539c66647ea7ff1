#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "rules/activities/TaskStatus.h"
#include "state/activities/tasks/TaskData.h"

#include <cstdint>
#include <map>
#include <vector>

struct StdTaskAch;

// The player's achievements: rows of StdTaskAch, chained by `needTask`.
struct Achievements : LoginDatas<Achievements> {
  std::vector<std::uint32_t> rewarded;             // in the order in which they were claimed
  std::map<std::uint32_t, std::uint32_t> reached;  // by condition (StdTaskComplete)
  VoidFunctionCallback changed;

  TaskStatus StateOf(const StdTaskAch& row) const;
  std::uint32_t ReachedOf(std::uint32_t condition) const;

  std::vector<const StdTaskAch*> Open() const;  // the next achievement of each chain
  // the latest claimed achievement of each chain, in the order of claiming
  std::vector<const StdTaskAch*> Finished() const;
  std::vector<const StdTaskAch*> Following(const StdTaskAch& row) const;  // the rest of the achievement's chain
  bool IsHaveTaskAchReward() const;                                       // for red dots
  TaskData Describe(const StdTaskAch& row) const;                         // for a task list
};
