#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_TASKCHALLENGE.h"

#include <vector>

// The player's challenge tasks: a few of each day, which battles bring him nearer to (battle/hud/combat/OwnTasksUI.h).
struct TaskChallenges : LoginDatas<TaskChallenges> {
  enum Status : std::uint32_t { InProgress, Claimable, Rewarded };
  std::vector<PROTO_TASKCHALLENGE::stTask> tasks;  // by their slots
};
