#pragma once

#include "economy/recharge/PurseView.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// All offers that last (StdWelfare), first what the player owns. A tap leads to the screen of each; what waits there
// can be taken, and what has one price bought, at once.
class WelfareUILogic final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class WelfareItemUI;
  CellList<WelfareItemUI> mItemUIList;
  std::shared_ptr<PurseView> mPurse;
};
