#pragma once

#include "ui/Screen.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/tasks/TaskSubUI.h"

#include <memory>

// What the guild war asks of the player today.
class LegionWarTaskUILogic final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnGuild();

  TaskSubUI mTasks;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
};
