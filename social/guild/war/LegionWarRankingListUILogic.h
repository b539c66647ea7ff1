#pragma once

#include "ui/tabs/CommonTabUILogic.h"
#include "widgets/rankings/RankList.h"

#include <memory>
#include <vector>

class PlayerOperateBox;

// The tabs of its rankings, each with its board: LegionWarManger::ERankType.
std::vector<CommonTabUILogic::Name> LegionWarBoards();

// The rankings of the guild war, for guilds and players, this week and this month.
class LegionWarRankingListUILogic final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

protected:
  void EverySecond() override;

private:
  void ClickTab(std::shared_ptr<CommonTabData> tab);
  void OpenPopUpBox(const RankRow& row);

  CommonTabUILogic mTabs;
  int mTab = 0;    // the selected one
  int mToday = 0;  // for which the rankings were requested
  Ref<RankListUILogic> mLegionRanking, mLegionPersonRanking;
  std::shared_ptr<PlayerOperateBox> mOperateBox;
};
