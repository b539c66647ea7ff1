#pragma once

#include "core/state/MergedDatas.h"
#include "state/activities/tasks/TaskLog.h"

struct StdTaskDaily;

// The player's tasks of the day: rows of StdTaskDaily.
struct DailyTasks : MergedDatas<DailyTasks> {
  TaskLog daily;
  void BeginLogin() { daily.Clear(); }

  // The player's current daily tasks, in display order. Only tasks that the server has sent, and that the player's rank
  // and VIP level unlock.
  std::vector<const StdTaskDaily*> Shown() const;
  bool IsHaveTaskDailyReward() const;  // for red dots
};
