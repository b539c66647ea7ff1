#pragma once

#include "ui/Screen.h"
#include "widgets/tasks/TaskSubUI.h"

// All tasks of the career's pass in one list, those of the day and of the week, for a screen that has room for them:
//
//   Tasks CareerTaskSubUI fill                            // in its layout
//   mTasks = AddSubUI<CareerTaskSubUI>("Tasks");
// Nothing in the game uses this.
class CareerTaskSubUI : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void ClaimTask(std::uint32_t task);
  void CloseScreen();  // closes the screen that contains this panel

  TaskSubUI mTasks;
};
