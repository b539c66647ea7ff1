#pragma once

#include "economy/recharge/WalletView.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"

// All permanent offers (StdWelfare). A tap opens the offer's screen. Rewards can be claimed here, and offers with a
// single price can be bought here.
class WelfareUILogic final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class WelfareItemUI;
  CellList<WelfareItemUI> mItemUIList;
  std::shared_ptr<WalletView> mWallet;
};
