#pragma once

#include "activities/tasks/TaskFollowUpUILogic.h"
#include "activities/tasks/TaskProgressUILogic.h"
#include "state/activities/tasks/TaskLog.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/Countdown.h"
#include "widgets/tasks/TaskSubUI.h"

struct StdTaskAch;

enum class ETaskType : std::int32_t { None = -1, Daily, Ach, AchDisplay, MainLine, MAX };

// The player's tasks: the daily ones with the main line above them, achievements, and finished achievements. The
// parameter can be an ETaskType.
class TaskMainUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }
  void OnClickTabButton(std::int32_t tab);

private:
  class TaskTabItem;
  void ShowDaily();
  void ShowLine();
  void LeaveLineStep(std::uint32_t next);
  void ShowAchievements(const std::vector<const StdTaskAch*>& rows);

  ETaskType mCurTab = ETaskType::Daily;
  CellList<TaskTabItem> mTaskTabItems;
  TaskSubUI mTasks;
  std::shared_ptr<TaskItemBase> mLineTask;
  std::shared_ptr<Countdown> mLeft;  // until new tasks come
  std::uint32_t mLineTaskID = 0;     // the displayed main-line task
  bool mLineLeaves = false;          // it was claimed, and its row still closes
  Ref<TaskFollowUpUILogic> mFollowUp;
  Ref<TaskProgressUILogic> mProgress;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};
