#pragma once

#include "economy/recharge/ChargeDatas.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"

// Sells gold for money and, when there is any, black gold. Shown with 1 it begins with that.
class RechargeUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class RechargeItem;
  void OnClickRechargeTab() { SwitchRechargeTab(false); }
  void OnClickRechargeBlackGoldTab() { SwitchRechargeTab(true); }
  void SwitchRechargeTab(bool blackGold);

  CellList<RechargeItem> mItems;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  bool mBlackGold = false;
};
