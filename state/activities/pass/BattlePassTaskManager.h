#pragma once

#include "rules/activities/PassLevels.h"
#include "state/activities/tasks/TaskLog.h"

#include <cstdint>
#include <vector>

// NDaily: daily tasks. DDaily: the tasks of the season's weeks.
enum class EBattlePassTaskType : std::int32_t { None, NDaily, DDaily, MAX };

// The tasks of a pass: rows of StdTaskBattlePass, or of StdRecordTask for the career's.
struct BattlePassTaskManager {
  TaskLog tasks;
  int CurrentTaskWeek = 1;
  std::uint32_t OnlineTime = 0;  // minutes that the player has been online today

  // The tasks of a list, as screens show them. `list` is the task type × 100 + the tab's number, from 1.
  std::vector<TaskData> GetTaskList(PassKind kind, int list, bool honour) const;
  bool IsHaveReward(PassKind kind, int list, bool honour) const;
  bool IsHaveRewardByType(PassKind kind, EBattlePassTaskType type, bool honour) const;
};
