#pragma once

#include "core/state/LoginDatas.h"
#include "widgets/rewards/CommonRankRewardUILogic.h"

#include <cstdint>
#include <vector>

// The player's progress in endless mode, and the rewards of its waves.
struct PVEInterminableManager : LoginDatas<PVEInterminableManager> {
  static constexpr std::uint32_t kMode = 15;  // its EMatchMode

  std::uint32_t MaxBound = 0;  // the best wave that they have reached
  VoidFunctionCallback OnChange;

  enum Category { kFirstTime, kEachTime, kHotTime, kCategories };
  static std::vector<CommonRankData> GetRewardList(int category);  // the first waves first
};
