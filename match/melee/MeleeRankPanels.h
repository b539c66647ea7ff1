#pragma once

#include "match/RankList.h"

// The tabs of the melee's screen.

constexpr std::uint32_t kMeleeBoard = 36;  // row of StdRank

// Who has the most points this week.
class MeleeFightRankDetailUILogic : public RankListUILogic {
public:
  MeleeFightRankDetailUILogic() : RankListUILogic(kMeleeBoard, 50) {}
};

// What the places bring at the end of the week.
class MeleeFightRankRewardRewardUILogic : public RankRewardUILogic {
public:
  MeleeFightRankRewardRewardUILogic() : RankRewardUILogic(kMeleeBoard) {}
};

// What every melee brings. Its layout tells it.
class MeleeFightJoinRewardUILogic : public Screen {};
