#pragma once

#include "ui/tabs/CommonTabUILogic.h"
#include "widgets/rankings/RankList.h"

#include <memory>
#include <vector>

class PlayerOperateBox;

// The tabs of its rankings, each with its board: LegionWarManger::ERankType.
std::vector<CommonTabUILogic::Name> LegionWarBoards();

// That of the players. It has a class of its own, since a screen steps one panel of each class only.
class LegionPersonRankingUILogic final : public RankListUILogic {};

// The rankings of the guild war, for guilds and players, this week and this month.
class LegionWarRankingListUILogic final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

private:
  void ClickTab(std::shared_ptr<CommonTabData> tab);
  void OpenPopUpBox(const RankRow& row);

  CommonTabUILogic mTabs;
  int mTab = 0;  // the selected one
  Ref<RankListUILogic> mLegionRanking, mLegionPersonRanking;
  std::shared_ptr<PlayerOperateBox> mOperateBox;
};
