/*
 * Declares the screen that BlueVipDatas::Receive pushes once the membership's state has arrived.
 * It combines a list of gift bags and one claim button with three price buttons and a wallet, and
 * is told when the application gains or loses focus.
 */
#pragma once

#include "economy/recharge/WalletView.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/PriceButton.h"

// The rewards for members of the game hall, and the price of a membership.
class BlueDiamondUILogic final : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;
  void OnApplicationFocus(bool focus) override;

private:
  class BlueDiamondGiftBagItem;
  void OnClickReminder(Ref<engine::Node> label);
  void OnClickGet();
  std::string Reminder() const;

  CellList<BlueDiamondGiftBagItem> mBags;
  std::shared_ptr<ClaimButton> mOneKey;
  std::shared_ptr<PriceButton> mMonth, mYear, mLuxury;
  std::shared_ptr<WalletView> mWallet;
};
