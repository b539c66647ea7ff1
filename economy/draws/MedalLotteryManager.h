#pragma once

#include "core/state/LoginDatas.h"
#include "protocol/PROTO_ACTIVITY.h"

#include <vector>

// Lotteries that medals pay for.
struct MedalLotteryManager : LoginDatas<MedalLotteryManager> {
  std::vector<PROTO_ACTIVITY::TMEDALDATA> all;

  // Those that the player's rank opens.
  std::vector<PROTO_ACTIVITY::TMEDALDATA> GetMedalLotteryList() const {
    auto open = all;
    std::erase_if(open,
                  [rank = GlobalDatas::Datas().Militaryrank()](const auto& one) { return one.open_level > rank; });
    return open;
  }
};
