#pragma once

#include "state/activities/tasks/TaskDataManager.h"
#include "ui/Screen.h"
#include "widgets/rewards/RewardBar.h"

// The daily and weekly boxes that the points of claimed tasks open, beside the task list.
class TaskProgressUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

  Ref<engine::Node> GetTaskProgressIconTrans(ProgressType type) const;  // target of the flying points

private:
  RewardBar mDaily, mWeekly;
};
