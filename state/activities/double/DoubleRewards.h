#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "protocol/PROTO_DOUBLE_REWARD.h"

#include <cstddef>
#include <vector>

// Cards that the player holds and that improve what their next battles pay.
struct DoubleRewards : LoginDatas<DoubleRewards> {
  std::vector<PROTO_DOUBLE_REWARD::stDouble> all;
  VoidFunctionCallback OnReceiveDoubleRewardCallBack;

  // Returns the cards in turn, and begins again after the last; null if there is none.
  const PROTO_DOUBLE_REWARD::stDouble* GetNextDoubleReward() {
    if (next_ >= all.size()) next_ = 0;  // also after a shorter list has arrived
    return all.empty() ? nullptr : &all[next_++];
  }

private:
  std::size_t next_ = 0;
};
