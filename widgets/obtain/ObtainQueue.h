#pragma once

#include "core/state/LoginDatas.h"
#include "ui/ScreenType.h"
#include "widgets/UIHelper.h"

#include <deque>
#include <memory>

// Shows received items one batch at a time. Further batches wait here.
struct ObtainQueue : LoginDatas<ObtainQueue> {
  void Show(const ScreenType& screen, std::shared_ptr<ObtainItemData> items, UIHelper::Opened opened = {});
  void Shown() { coming_ = 0; }
  void ShowNext();  // the last batch is closed

private:
  struct Batch {
    const ScreenType* screen;
    std::shared_ptr<ObtainItemData> items;
    UIHelper::Opened opened;
  };
  std::deque<Batch> waiting_;
  double coming_ = 0;  // when the batch that isn't visible yet was requested; 0: none
};

void ShowObtainItemUILogic();  // opens the screen for the last batch, as the server requests it
