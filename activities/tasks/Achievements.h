#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "rules/activities/TaskStatus.h"
#include "widgets/tasks/TaskData.h"

#include <cstdint>
#include <map>
#include <vector>

struct StdTaskAch;

// What the player has achieved in all the time here: rows of StdTaskAch, chained by `needTask`.
struct Achievements : LoginDatas<Achievements> {
  std::vector<std::uint32_t> rewarded;             // in their order
  std::map<std::uint32_t, std::uint32_t> reached;  // by condition (StdTaskComplete)
  VoidFunctionCallback changed;

  TaskStatus StateOf(const StdTaskAch& row) const;
  std::uint32_t ReachedOf(std::uint32_t condition) const;

  std::vector<const StdTaskAch*> Open() const;      // of each chain the next one
  std::vector<const StdTaskAch*> Finished() const;  // of each chain the latest one, in the order of their rewards
  std::vector<const StdTaskAch*> Following(const StdTaskAch& row) const;  // the rest of its chain
  bool IsHaveTaskAchReward() const;                                       // for red dots
  TaskData Describe(const StdTaskAch& row) const;                         // for a list
};
