#pragma once

#include "activities/centre/ActivityPageSet.h"
#include "lobby/showroom/PreviewController.h"
#include "state/activities/vehicle/ActivityVehicleManager.h"
#include "widgets/currency/PlayerCurrencyUI.h"
#include "widgets/offers/GoodsView.h"
#include "widgets/offers/VehicleIn.h"

// An event about one vehicle: its model and values, its gift pack, and the event's page.
class ActivityVehicleUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsOutdated() const override { return !ActivityVehicleManager::Ins().IsOpenActivity(); }

private:
  using Group = ActivityVehicleManager::Group;
  class Tab;
  void ShowGift(const Group& group);
  void ShowVehicle(const Group& group);

  CellList<Tab> mTabs;
  ActivityPageSet mPages;
  std::shared_ptr<GoodsView> mGift;
  std::shared_ptr<VehicleIn> mVehicle;
  PreviewController mPreview;
  std::unique_ptr<PlayerCurrencyUI> mPlayerCurrency;
  std::uint32_t mChosen = 0, mOpen = 0;  // event IDs of the selected tab and of the visible page
};
