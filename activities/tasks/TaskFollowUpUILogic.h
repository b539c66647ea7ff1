#pragma once

#include "ui/Screen.h"
#include "widgets/tasks/TaskSubUI.h"

// The steps of an achievement: the current one on top, the next ones below. A panel of the task screen.
class TaskFollowUpUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void Choose(std::uint32_t achievement) {  // before it is shown
    mStdID = achievement;
    mWaits = false;
  }

private:
  std::uint32_t mStdID = 0;
  bool mWaits = false;  // its reward could be claimed when it was last shown
  std::shared_ptr<TaskItemBase> mSelectedTaskItem;
  TaskSubUI mTasks;
};
