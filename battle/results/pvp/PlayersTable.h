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
