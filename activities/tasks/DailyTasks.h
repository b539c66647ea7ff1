#pragma once

#include "activities/tasks/TaskLog.h"
#include "core/state/LoginDatas.h"

struct StdTaskDaily;

// The player's tasks of the day: rows of StdTaskDaily.
struct DailyTasks : LoginDatas<DailyTasks> {
  TaskLog daily;

  // The rows that the player can work on, in their order: the server has told of them, and rank and VIP level suffice.
  std::vector<const StdTaskDaily*> Shown() const;
  bool IsHaveTaskDailyReward() const;  // for red dots
};
