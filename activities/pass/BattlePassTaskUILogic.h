#pragma once

#include "activities/pass/PassScreen.h"
#include "ui/lists/CellList.h"
#include "ui/tabs/CommonTabUILogic.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/tasks/TaskSubUI.h"

// The tasks that give progress in a pass: daily ones, and the ones of the season's weeks.
class BattlePassTaskUILogic : public PassScreen {
public:
  BattlePassTaskUILogic() : BattlePassTaskUILogic(PassKind::Battle) {}
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  explicit BattlePassTaskUILogic(PassKind kind) : PassScreen(kind) {}

private:
  void UpdateBattlePassinfo();
  void OnClickTabButton(EBattlePassTaskType type);
  void ClickDaily() { OnClickTabButton(EBattlePassTaskType::NDaily); }
  void ClickWeekly() { OnClickTabButton(EBattlePassTaskType::DDaily); }
  void ShowTabs(int list = 0);  // 0: the first kind of tasks, or this week
  void ClickTabCallBack(std::shared_ptr<CommonTabData> tab);
  void RefreshTabPoint();
  void ShowTasks();
  void OfferHonour();

  void ClaimTask(std::uint32_t task);
  void OnOnekeyAllTask();

  std::uint32_t mLevel = 0;  // the displayed level; 0 before the first display
  EBattlePassTaskType mETaskType = EBattlePassTaskType::NDaily;
  int mList = 0;  // the selected list, numbered as in BattlePassTaskManager
  int mWeek = 0;  // the season's week when the tabs were filled
  std::vector<std::shared_ptr<CommonTabData>> mTabDataList;
  CommonTabUILogic mTaskTabUILogic;
  TaskSubUI mTasks;
  CellList<PublicRewardItem> mNextRewards;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};

class CareerBpTaskUILogic : public BattlePassTaskUILogic {
public:
  CareerBpTaskUILogic() : BattlePassTaskUILogic(PassKind::Career) {}
};
