#pragma once

#include "state/garage/vehicles/VehicleDatas.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/growth/ValueRow.h"

// The current and possible values of a vehicle: the left column of the garage's screen.
class VehicleUpgradeProperty : public Cell<> {
public:
  using Cell<>::Cell;
  enum class At { Now, Next, NextWithParts, Highest };  // Next: the current values, and the changes by the next rank

  void LoadUI() override;
  void Init(VehicleDatas::Vehicle vehicle, At rank);
  // The same after a change elsewhere: the player goes on looking at the values of the highest rank.
  void Reload(VehicleDatas::Vehicle vehicle, At rank);
  void BeginAnew() { mAt = At::Now; }

private:
  void OnViewCurrLev();
  void OnViewFullLev();
  void OnHelp();  // explains the values and the passive skills

  VehicleDatas::Vehicle mCurAv;
  At mAt = At::Now;
  ValueList mPropertyItems;
};
