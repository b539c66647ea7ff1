#pragma once

#include "ui/Screen.h"

// On the main screen: what the player does next, how far they are, and the reward to take when it is done.
class MainLineTaskTips : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void WaitForGuide();
  void OnClickMainLineTask();
};
