#pragma once

#include "tables/rows_task.h"

#include <array>

struct AchievementRequirement {
  int condition, count;  // condition 0: none
};

// The list ends at the first empty condition. Reads the columns directly, since that is fast: the server reads all rows
// after every action that counts for tasks, and the game's red dots often do, too.
inline std::array<AchievementRequirement, 3> RequirementsOf(const StdTaskAch& row) {
  std::array<AchievementRequirement, 3> all{{{row.complete_id1, row.complete_data1},
                                             {row.complete_id2, row.complete_data2},
                                             {row.complete_id3, row.complete_data3}}};
  for (std::size_t i = 1; i < all.size(); ++i)
    if (!all[i - 1].condition) all[i] = {};
  return all;
}
