#pragma once

#include "net/wait/AnswerWait.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"

#include <memory>

// The challenges of the day: each can be claimed once it is done, or exchanged for another one before.
class TaskChallengeUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool EnableGameCamera() const override { return false; }

private:
  class TaskItem;
  CellList<TaskItem> mTaskItems;
  AnswerWait mAnswer;  // one for all, since each exchange changes the price of the next
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrencyUI;
};
