#pragma once

#include "lobby/showroom/ChestStage.h"
#include "state/garage/vehicles/VehicleDatas.h"
#include "ui/Screen.h"

struct WonVehicle {
  std::uint32_t id = 0;  // row of StdVehicle
};

// Shows a vehicle that the player has just received, turning on the stage, until the next tap.
class WonVehicleUILogic : public Dialog<WonVehicle> {
public:
  bool EnableGameCamera() const override { return false; }
  bool IsHidePreUI() const override { return true; }
  void LoadResource() override { ClosesWith("Mask"); }
  void ShowUI(const Param& vehicle) override {
    Dialog<WonVehicle>::ShowUI(vehicle);
    if (mData)
      mStage.CreateVehicle(
          {.vehicle = VehicleDatas::Ins().Of(mData->id), .title = Find<engine::Node>("GetVehicle"), .stays = true});
  }
  void HideUI() override {
    mStage.Close();
    Dialog<WonVehicle>::HideUI();
  }

private:
  ChestStage mStage;
};
