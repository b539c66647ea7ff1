#pragma once

#include "garage/research/RDVehicleTypeProfile.h"

// The panel of the comparison in which the player selects another vehicle, out of all existing ones.
class VehicleCompareListUILogic : public Screen {
public:
  TFunctionCallback<VehicleDatas::Vehicle> OnSelect;

  void LoadResource() override;
  void ShowUI(const Param& param) override;  // begins with the tanks
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnSelectType(EVehicleType type);

  EVehicleType mVehicleStype = EVehicleType::Vehicle_Razi;
  CellList<RDVehicleTypeProfile> mTableGrid;
};
