#pragma once

#include "garage/equipment/VehicleEquipParam.h"
#include "garage/equipment/screens/EquipStages.h"

// What a weapon becomes with its next version: new, or with all its levels.
class EquipcomparisonUILogic : public EquipStages {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // VehicleEquipParam
  void ReloadDatas() override;

private:
  void OnPaid() override {}
  void MyReloadDatas(bool full);

  VehicleEquipParam mShown;
  bool mFull = false;
};
