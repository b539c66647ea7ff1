#pragma once

#include "tables/row_names.h"
#include "widgets/rankings/RankList.h"

// The tabs of the melee's screen.

// The players with the most points this week.
class MeleeFightRankDetailUILogic : public RankListUILogic {
public:
  MeleeFightRankDetailUILogic() : RankListUILogic(BoardId::Melee, 50) {}
};

// The rewards at the end of the week.
class MeleeFightRankRewardRewardUILogic : public RankRewardUILogic {
public:
  MeleeFightRankRewardRewardUILogic() : RankRewardUILogic(BoardId::Melee) {}
};

// The rewards of every melee, from its layout.
class MeleeFightJoinRewardUILogic : public Screen {};
