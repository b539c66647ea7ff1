#pragma once

#include "economy/giftbags/CardPanel.h"
#include "economy/recharge/WalletView.h"
#include "ui/Screen.h"
#include "widgets/offers/NotToday.h"

// A window that sells cards. The parameter 1 means that it has opened by itself; it then offers "not again today".
class CardScreen : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

private:
  std::shared_ptr<WalletView> mWallet;
  std::shared_ptr<NotToday> mNotToday;
};

// The month card alone.
class WelfareMonthCard final : public CardScreen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  std::shared_ptr<CardPanel> mCard;
};

// Both month cards, and the monthly bonus for players who have both.
class MonthCardUILogic final : public CardScreen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void OnClickGetAwardButton();
  void OnClickMonthCardShopButton();

  std::shared_ptr<CardPanel> mFirst, mSecond;
  std::shared_ptr<ClaimButton> mGetAward;
  CellList<PublicItemUI> mAwards;
};
