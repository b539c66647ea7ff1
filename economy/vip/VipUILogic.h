#pragma once

#include "economy/vip/VipHead.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/items/PublicItemUI.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/PageTurner.h"
#include "widgets/offers/PriceButton.h"

// The rewards of each VIP level, one page per level: a free package and one for gold, once each, a daily gift, and a
// shop. It begins with the player's own level.
class VipUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class VipShopItem;
  void ShowLevel(int level);
  void ShowFree(std::uint32_t level);
  void ShowPackage(std::uint32_t level);
  void ShowShop(std::uint32_t level);
  void Choose(std::uint32_t slot);
  void MarkPages(std::uint32_t level);
  void OnClickRecharge();
  void OnClickGetButton();
  void OnClickBuyButton();
  void OnClickDallyBuy();

  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  std::shared_ptr<VipHead> mHead;
  std::shared_ptr<PageTurner> mPages;
  CellList<PublicItemUI> mLvAwardList, mLvBuyList;
  CellList<VipShopItem> mShop;
  std::shared_ptr<ClaimButton> mGet;
  std::shared_ptr<PriceButton> mBuy, mDayBuy;
  std::uint32_t mChosen = 0;     // selected slot of the VIP shop; 0: none
  std::uint32_t mShopLevel = 0;  // whose goods are shown
  int mOwnLv = 0;                // the player's level, as the screen last showed it
  int mOpenAt = -1;              // index of the page to open next; -1: stay on the visible page
  bool mFromRecharge = false;    // opened over the recharge screen: its button returns there
};
