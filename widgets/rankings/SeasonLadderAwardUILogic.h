#pragma once

#include "state/match/ladder/SeasonDataManager.h"
#include "ui/Screen.h"
#include "ui/tabs/CommonTabUILogic.h"
#include "widgets/tasks/TaskSubUI.h"

// The rewards of this season's grades, alone and in a team: a panel of any screen. It begins with the ladder that has
// some to claim, or else with its parameter, a SeasonDataManager::Ladder.
class SeasonLadderAwardUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void EverySecond() override;

private:
  void OnTab(std::shared_ptr<CommonTabData> tab);

  SeasonDataManager::Ladder mLadder = SeasonDataManager::Alone;
  std::vector<std::shared_ptr<CommonTabData>> mTabDataList;
  CommonTabUILogic mTabs;
  TaskSubUI mGrades;
};
