#pragma once

#include "economy/recharge/FirstRechargeScreen.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicRewardItem.h"
#include "widgets/offers/ClaimButton.h"
#include "widgets/offers/VehicleIn.h"

// Payments with rewards on several days: a tab for each payment, and below it one for each day. It is also a page of
// the store.
class SingleFirstRechargeUILogic : public FirstRechargeScreen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class FirstRechargeActivityTabItem;
  class DateTabItem;
  void OnClickTab(std::uint32_t offer);
  void OnClickDate(std::int32_t day);
  void OnClickGet();
  void ShowDay(const Offer& offer);

  CellList<FirstRechargeActivityTabItem> mTabs;
  CellList<DateTabItem> mDays;
  CellList<PublicRewardItem> mAwards;
  std::shared_ptr<ClaimButton> mGet;
  std::shared_ptr<VehicleIn> mVehicle;
  std::uint32_t CurrentClickTabID = 0;  // ID of the selected offer
  std::int32_t CurrentClickDateID = 0;  // selected day; 0: the first one with a claimable reward
  bool mClaims = false;  // the selected day's reward was requested: then the next claimable day is selected
};
