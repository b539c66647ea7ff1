#pragma once

#include "economy/recharge/FirstRechargeScreen.h"
#include "ui/lists/CellList.h"

#include <memory>
#include <vector>

class AVehicle;

// The reward for the player's first payment: all days at once, and the vehicles that it lends.
class SimpleFirstRechargeUILogic : public FirstRechargeScreen {
public:
  void LoadResource() override;
  void ReloadDatas() override;

private:
  class FRDateTabItem;
  class VehicleView;
  void SetVehicleView();

  CellList<FRDateTabItem> mDays;
  CellList<VehicleView> mVehicles;
};
