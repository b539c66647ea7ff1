#pragma once

#include "base/Callback.h"
#include "core/state/GlobalDatas.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <cstdint>

// This week's contest. RankBoards has its leaderboard.
struct ActivityRankingManager : LoginDatas<ActivityRankingManager> {
  PROTO_ACTIVITY::TACTIVITY_RANK contest{};  // the latest contest; its times are 0 if there was none
  std::uint32_t lastValue = 0;               // points required for the next better prize; 0 if there is none
  VoidFunctionCallback changed;

  // From its announcement until the winners have been shown long enough.
  bool IsActivityEnter() const {
    const std::int64_t now = GlobalDatas::Datas().CurServerTime();
    return contest.show_start_time <= now && now < contest.show_end_time;
  }
};
