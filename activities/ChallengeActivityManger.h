/*
 * Decides by the server's clock whether the challenge is open.
 */
#pragma once

#include "core/state/LoginDatas.h"

#include <algorithm>
#include <cstdint>

// The peak challenge.
struct ChallengeActivityManger : LoginDatas<ChallengeActivityManger> {
  std::int64_t BeginTime = 0, RewardTime = 0, EndTIme = 0;  // Unix seconds

  bool IsOpen() const {
    const std::int64_t now = GlobalDatas::Datas().CurServerTime();
    // While all times are 0 it is closed, as now is past the end.
    return now > BeginTime && now <= std::max(RewardTime, EndTIme);
  }
};
