#pragma once

#include "battle/results/PlayerRow.h"

#include <array>

// All players of a battle, the best first: three on large cards, the others in a list.
class BattleNormalModeAwardLogic : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  std::array<std::shared_ptr<PlayerRow>, 3> mBest;
  CellList<PlayerRow> mOthers;
};

// Both sides of a battle for the ladder, with everybody's place among all, and what it did to his score.
class BattleRankModeBattleLogic : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  CellList<PlayerRow> mMyCamp, mOtherCamp;
};

// A melee by its scores.
class BattleNormalMvpScoreDetailsUILogic : public Screen {
public:
  void LoadResource() override { need("ScoreScrollView", mPlayers); }
  void ReloadDatas() override;

private:
  CellList<PlayerRow> mPlayers;
};
