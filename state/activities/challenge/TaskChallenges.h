#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_TASKCHALLENGE.h"
#include "rules/activities/TaskStatus.h"

#include <algorithm>
#include <cstdint>
#include <vector>

// The player's challenges: a few each day, which make progress in battles (battle/hud/combat/OwnTasksUI.h).
struct TaskChallenges : LoginDatas<TaskChallenges> {
  enum Status : std::uint32_t { InProgress, Claimable, Rewarded };
  std::vector<PROTO_TASKCHALLENGE::stTask> tasks;  // by slot
  std::uint32_t paid = 0, free = 0, left = 0;      // exchanges today: already paid for, still free, still possible
  VoidFunctionCallback changed;

  bool Waits() const {
    return std::ranges::count(tasks, std::uint32_t(Claimable), &PROTO_TASKCHALLENGE::stTask::status);
  }
};
