#pragma once

#include "activities/tasks/TaskDataManager.h"
#include "ui/Screen.h"

// The boxes that claimed tasks open, beside the list: of the day and of the week.
class TaskProgressUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

  Ref<engine::Node> GetTaskProgressIconTrans(ProgressType type) const;  // where a task's points fly to

private:
  RewardBar mDaily, mWeekly;
};
