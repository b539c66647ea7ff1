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

  CellList<FirstRechargeActivityTabItem> tabs_;
  CellList<DateTabItem> days_;
  CellList<PublicRewardItem> awards_;
  std::shared_ptr<ClaimButton> get_;
  std::shared_ptr<VehicleIn> vehicle_;
  std::uint32_t currentClickTabID_ = 0;  // ID of the selected offer
  std::int32_t currentClickDateID_ = 0;  // selected day; 0: the first one with a claimable reward
  bool claims_ = false;  // the selected day's reward was requested: then the next claimable day is selected
};
