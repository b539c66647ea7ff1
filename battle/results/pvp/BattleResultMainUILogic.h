#pragma once

#include "battle/results/ResultFrame.h"

// How a battle of players against players ended.
class BattleResultMainUILogic : public ResultFrame {
public:
  void LoadResource() override;
  void ReloadDatas() override;

protected:
  enum { kAwardTab, kPlayersTab, kOwnTab };
  Ref<UIBase> PanelOf(std::size_t tab) const override;
  std::size_t FirstTab() const override;
  bool HasReport() const override;
  bool Won() const override;
  void Forget() override;

private:
  Ref<UIBase> mAwards, mPlayers, mRankAwards, mRankPlayers, mMeleePlayers, mOwnStatistics;
};
