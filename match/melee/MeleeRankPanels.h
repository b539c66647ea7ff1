#pragma once

#include "widgets/rankings/RankList.h"

// The tabs of the melee's screen.

constexpr std::uint32_t kMeleeBoard = 36;  // row of StdRank

// The players with the most points this week.
class MeleeFightRankDetailUILogic : public RankListUILogic {
public:
  MeleeFightRankDetailUILogic() : RankListUILogic(kMeleeBoard, 50) {}
};

// The rewards at the end of the week.
class MeleeFightRankRewardRewardUILogic : public RankRewardUILogic {
public:
  MeleeFightRankRewardRewardUILogic() : RankRewardUILogic(kMeleeBoard) {}
};

// The rewards of every melee, from its layout.
class MeleeFightJoinRewardUILogic : public Screen {};
