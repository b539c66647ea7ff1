#pragma once

#include "net/wait/AnswerWait.h"
#include "ui/Screen.h"

// On the main screen: the player's next task, its progress, and its reward.
class MainLineTaskTips : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

protected:
  void OnUpdate(float delta) override;

private:
  void WaitForGuide();
  void OnClickMainLineTask();

  std::uint32_t mFinished = 0;  // the task whose end has been celebrated since the screen was opened
  bool mCelebrates = false;     // as soon as the player sees it
  AnswerWait mClaiming;
};
