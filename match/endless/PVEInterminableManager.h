#pragma once

#include "core/state/LoginDatas.h"
#include "widgets/rewards/CommonRankRewardUILogic.h"

#include <cstdint>
#include <vector>

// How far the player has come in the endless mode, and what its waves bring.
struct PVEInterminableManager : LoginDatas<PVEInterminableManager> {
  static constexpr std::uint32_t kMode = 15;  // its EMatchMode

  std::uint32_t MaxBound = 0;  // the best wave that they have reached
  VoidFunctionCallback OnChange;

  enum Category { kFirstTime, kEachTime, kHotTime, kCategories };
  static std::vector<CommonRankData> GetRewardList(int category);  // the first waves first
};
