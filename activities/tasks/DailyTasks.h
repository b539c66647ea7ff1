#pragma once

#include "activities/tasks/TaskLog.h"
#include "core/state/LoginDatas.h"

struct StdTaskDaily;

// The player's tasks of the day: rows of StdTaskDaily.
struct DailyTasks : LoginDatas<DailyTasks> {
  TaskLog daily;

  // The player's current tasks, in their order: those that the server has sent and for which rank and VIP level
  // suffice.
  std::vector<const StdTaskDaily*> Shown() const;
  bool IsHaveTaskDailyReward() const;  // for red dots
};
