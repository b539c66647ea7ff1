#pragma once

#include "garage/vehicles/VehicleDatas.h"
#include "ui/Screen.h"
#include "ui/lists/CellList.h"
#include "widgets/growth/ValueRow.h"

// What a vehicle can do, and what it could: the left column of the garage's screen.
class VehicleUpgradeProperty : public Cell<> {
public:
  using Cell<>::Cell;
  enum class At { Now, Next, NextWithParts, Highest };  // Next: now, with the effects of its next rank

  void LoadUI() override;
  void Init(VehicleDatas::Vehicle vehicle, At rank);

private:
  void OnViewCurrLev();
  void OnViewFullLev();
  void OnHelp();  // what the values mean, and what works by itself

  VehicleDatas::Vehicle mCurAv;
  ValueList mPropertyItems;
};
