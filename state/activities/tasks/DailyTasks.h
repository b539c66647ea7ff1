#pragma once

#include "core/state/LoginDatas.h"
#include "state/activities/tasks/TaskLog.h"

#include <cstdint>
#include <set>
#include <vector>

struct StdTaskDaily;
namespace PROTO_TASKDAILY {
struct TSM_TASKDAILY_LIST;
}

// The player's tasks of the day: rows of StdTaskDaily.
struct DailyTasks : LoginDatas<DailyTasks> {
  TaskLog daily;
  void BeginLogin();

  // Removes the tasks of the last day when those of a new one arrive. Servers needn't say that a day has begun: lists
  // are merged, and may be parts. Those that together name as many tasks as there were, and others, are of a new
  // day. They leave rewards that could still be claimed, until the server refuses that.
  void Receive(const PROTO_TASKDAILY::TSM_TASKDAILY_LIST& message);
  void Refused();
  std::uint32_t claimed = 0;  // the task whose reward the player has asked for last

  // The player's current daily tasks, in display order. Only tasks that the server has sent, and that the player's rank
  // and VIP level unlock.
  std::vector<const StdTaskDaily*> Shown() const;
  bool IsHaveTaskDailyReward() const;  // for red dots

private:
  std::set<std::uint32_t> latest_, before_;  // tasks of the latest lists, and of the others of this day
  std::set<std::uint32_t> earlier_;          // unclaimed ones of the days before
  double listed_ = 0;                        // time of the last list
};
