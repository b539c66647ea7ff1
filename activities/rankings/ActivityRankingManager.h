#pragma once

#include "base/Callback.h"
#include "core/state/GlobalDatas.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <cstdint>

// The contest of the week. Its places are a board of RankBoards.
struct ActivityRankingManager : LoginDatas<ActivityRankingManager> {
  PROTO_ACTIVITY::TACTIVITY_RANK contest{};  // the latest; of the time 0: there was none
  std::uint32_t lastValue = 0;               // the points for the next better prize; 0: there is none
  VoidFunctionCallback changed;

  // One can look at it until its winners have been shown long enough.
  bool IsActivityEnter() const {
    const std::int64_t now = GlobalDatas::Datas().CurServerTime();
    return contest.begin_time <= now && now < contest.show_end_time;
  }
};
