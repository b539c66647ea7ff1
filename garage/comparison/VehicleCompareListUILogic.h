#pragma once

#include "garage/research/RDVehicleTypeProfile.h"

// Where the player picks a vehicle to compare with, out of all that there are: a panel of the comparison.
class VehicleCompareListUILogic : public Screen {
public:
  TFunctionCallback<VehicleDatas::Vehicle> OnSelect;

  void LoadResource() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnSelectType(EVehicleType type);

  EVehicleType mVehicleStype = EVehicleType::Vehicle_Razi;
  CellList<RDVehicleTypeProfile> mTableGrid;
};
