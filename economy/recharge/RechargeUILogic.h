#pragma once

#include "economy/recharge/WalletView.h"
#include "economy/vip/VipHead.h"
#include "state/economy/recharge/ChargeDatas.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/Countdown.h"

// Sells gold, cards and, if available, black gold for money. With the parameter 1 it begins with black gold.
class RechargeUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  enum class Tab { Gold, BlackGold, Cards };
  class RechargeItem;
  class CardItem;
  void OnClickRechargeTab() { SwitchRechargeTab(Tab::Gold); }
  void OnClickRechargeBlackGoldTab() { SwitchRechargeTab(Tab::BlackGold); }
  void OnClickCardTab() { SwitchRechargeTab(Tab::Cards); }
  void OnClickVipButton();
  void SwitchRechargeTab(Tab tab);

  CellList<RechargeItem> mItems;
  CellList<CardItem> mCards;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  std::shared_ptr<WalletView> mWallet;
  std::shared_ptr<Countdown> mFirstPayReset;  // remaining time of the event that grants first-purchase bonuses again
  std::shared_ptr<VipHead> mVip;
  Tab mTab = Tab::Gold;
  bool mFromVip = false;  // opened over the VIP screen: the VIP button returns there
};
