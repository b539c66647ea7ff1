#pragma once

#include "base/Callback.h"
#include "core/state/LoginDatas.h"
#include "state/garage/vehicles/AVehicle.h"

#include <memory>

// The vehicle that the player has selected, with which they also fight.
struct SelectedVehicle : LoginDatas<SelectedVehicle> {
  using Vehicle = std::shared_ptr<AVehicle>;

  Vehicle vehicle;  // null before the first one is picked, or when it was taken away
  // That of their last session, or their best, unless they have picked one that can fight. After a lent one, the one
  // that they drove before. Null for a player without vehicles.
  Vehicle Get();
  void Select(Vehicle selected);  // saved for the next session; DepotVehicleDatas::SelectUserVehicle also shows it
  void Forget();                  // so that their best one is selected
  VoidFunctionCallback changed;

private:
  void Remember() const;
};
