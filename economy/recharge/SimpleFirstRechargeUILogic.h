#pragma once

#include "economy/recharge/FirstRechargeScreen.h"
#include "ui/lists/CellList.h"

#include <memory>
#include <vector>

class AVehicle;

// The rewards for the player's first payment: those of all days on one page, and the vehicles that are lent.
class SimpleFirstRechargeUILogic : public FirstRechargeScreen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void ReloadDatas() override;

private:
  class FRDateTabItem;
  class VehicleView;
  void SetVehicleView();

  CellList<FRDateTabItem> mDays;
  CellList<VehicleView> mVehicles;
};
