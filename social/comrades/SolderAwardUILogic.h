#pragma once

#include "ui/Screen.h"
#include "widgets/tasks/TaskSubUI.h"

#include <string>

// The tasks of a newcomer for the player who leads them. Its parameter is the newcomer's role.
class SolderAwardUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  std::string mNewcomer;
  TaskSubUI mTasks;
};
