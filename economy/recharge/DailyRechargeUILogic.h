#pragma once

#include "economy/recharge/DailyGiftAvailableInfo.h"
#include "economy/recharge/WalletView.h"
#include "state/economy/recharge/DailyRechargeGiftDataManager.h"
#include "ui/Screen.h"
#include "ui/motion/Effects.h"
#include "widgets/offers/NotToday.h"
#include "widgets/offers/PageTurner.h"
#include "widgets/offers/PriceButton.h"
#include "widgets/offers/VehicleIn.h"

// Daily gifts, one per page. The parameter 1 means that the screen has opened by itself; it then has a checkbox that
// prevents this for the rest of the day.
class DailyRechargeUILogic : public Screen {
public:
  bool IsHidePreUI() const override { return false; }
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  void ReloadGiftData(bool others);
  void ShowGift(int page);

  std::shared_ptr<PageTurner> mPages;
  std::shared_ptr<DailyGiftAvailableInfo> mItems;
  std::shared_ptr<VehicleIn> mVehicle;
  std::shared_ptr<PriceButton> mBuy;
  std::shared_ptr<WalletView> mWallet;
  std::shared_ptr<NotToday> mNotToday;
  std::vector<DailyRechargeGiftDataManager::Gift> mGifts;  // one for each page
  int mOpenAt = -1;
  std::string mLightName;  // of a gift that has its own; the layout has that of all others
  std::unique_ptr<UIParticleAnimator> mLight;
};
