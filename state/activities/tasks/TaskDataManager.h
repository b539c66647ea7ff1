#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_TASKDAILY.h"
#include "state/economy/RewardBox.h"

enum class ProgressType : std::int32_t { E_Normal, E_Daily, E_Week };

// The points of claimed tasks, today and this week, and the boxes that they unlock: rows of StdTaskRate.
struct TaskDataManager : LoginDatas<TaskDataManager> {
  PROTO_TASKDAILY::TSM_SEND_PROGRESS_REWARD TaskDailyProgressRewardData;
  VoidFunctionCallback OnRefreshTaskProgress;

  std::uint32_t CurrentActiveValue(ProgressType type) const;
  std::vector<RewardBox> BoxesOf(ProgressType type) const;
  bool IsHaveCanGetBox() const;  // for red dots
};
