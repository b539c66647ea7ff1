#pragma once

#include "garage/equipment/screens/EquipStages.h"
#include "state/garage/equipment/VehicleEquipParam.h"

// The next version of a weapon: at its first level, or at its highest.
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
