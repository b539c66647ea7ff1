#pragma once

#include "battle/results/ResultFrame.h"

// How a battle of players against players ended.
class BattleResultMainUILogic : public ResultFrame {
public:
  void LoadResource() override;

protected:
  Ref<UIBase> PanelOf(std::size_t tab) const override;
  bool HasReport() const override;
  bool Won() const override;
  void Forget() override;

private:
  Ref<UIBase> mAwards, mPlayers, mOwnStatistics;
};
