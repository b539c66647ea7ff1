#pragma once

#include "state/garage/vehicles/VehicleDatas.h"
#include "ui/Screen.h"

#include <utility>

// Shows a vehicle that the peak event has lent to the player, for how long, and asks whether they drive it next.
class ChallengeGetVehicleUILogic : public Screen {
public:
  void Take(VehicleDatas::Vehicle lent) { mVehicle = std::move(lent); }  // before it is shown
  void LoadResource() override;
  void ReloadDatas() override;

private:
  void Drive();
  VehicleDatas::Vehicle mVehicle;
};
