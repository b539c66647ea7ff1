#pragma once

#include "economy/recharge/WalletView.h"
#include "state/economy/giftbags/GiftPackManager.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/PriceButton.h"

class GiftPackItem;

// Daily, weekly and monthly packs: single ones or all of a period, with a bonus for buyers and a free gift for
// all players.
class GiftPackUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void OnClickTabButton(GiftPackType type);
  void OnClickFreeButton();
  void OnClickLuckyButton();
  void OnClickCheckDesc();
  void ShowOneKey(const std::vector<GiftPackData>& packs);

  GiftPackType mCurTabType = GiftPackType::None;
  CellList<GiftPackItem> mGiftPackItemList;
  std::shared_ptr<PriceButton> mOneKeyButton;
  std::shared_ptr<ClaimButton> mFreeButton, mLuckyButton;
  std::shared_ptr<WalletView> mWallet;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
};
