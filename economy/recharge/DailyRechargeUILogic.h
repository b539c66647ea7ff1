#pragma once

#include "economy/recharge/DailyGiftAvailableInfo.h"
#include "economy/recharge/PurseView.h"
#include "ui/Screen.h"
#include "widgets/offers/NotToday.h"
#include "widgets/offers/PageTurner.h"
#include "widgets/offers/PriceButton.h"
#include "widgets/offers/VehicleIn.h"

// Gifts of the day, one per page. With the parameter 1 it has opened by itself, and offers not to do so again today.
class DailyRechargeUILogic : public Screen {
public:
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
  std::shared_ptr<PurseView> mPurse;
  std::shared_ptr<NotToday> mNotToday;
  int mOpenAt = -1;
};
