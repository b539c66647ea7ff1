#pragma once

#include "economy/recharge/WalletView.h"
#include "tables/rows_lottery.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/offers/PageTurner.h"

#include <cstdint>

// Buys tickets for the capsule machine, for play money.
class CapsuleToyUIPay : public Screen {
public:
  void LoadResource() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void EverySecond() override;  // the machine may close while the player chooses
  class PayItem;
  CellList<PayItem> mPayItems;
  std::shared_ptr<WalletView> mWallet;
  bool mClosed = false;  // as displayed
};

// The player chooses the reward for seven stars.
class CapsuleToyUIChoiceItem : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }
  TFunctionCallback<std::uint32_t> OnChosen;  // with the reward's number, from 1

private:
  class AwardItem;
  void OnConfirm();
  CellList<AwardItem> mAwards;
  std::uint32_t mPitchOnIndex = 0;  // number of the selected reward; 0: none yet
};

// The rules, on two pages. Who closes them for the first time gets tickets.
class CapsuleToyUIHelp : public Screen {
public:
  static bool WasRead();  // whether the player has closed them during this event
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnClose();
  std::shared_ptr<PageTurner> mPages;
};
