#pragma once

#include "core/state/RunDatas.h"
#include "widgets/UIHelper.h"

#include <vector>

// What UIHelper::PushDialog was asked while another question was there: each waits for the answer to those before.
struct WaitingQuestions : RunDatas<WaitingQuestions> {
  void AskNext();  // the previous question has been closed
  void Shown() { coming_ = 0; }
  void Forget() {
    all.clear();
    Shown();
  }

  struct Question {
    DialogData data;
    UIHelper::Opened opened;
  };
  std::vector<Question> all;

private:
  friend void UIHelper::PushDialog(DialogData Data, bool _IsMathLoading, UIHelper::Opened UICallback);
  double coming_ = 0;  // when the one that isn't shown yet was asked; 0: none
};
