#pragma once

#include "garage/equipment/screens/EquipStages.h"
#include "state/garage/equipment/VehicleEquipParam.h"
#include "widgets/attributes/EquipEffects.h"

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
  PROTO_VEHICLE::stEquip mNext;
  std::shared_ptr<EquipEffects> mNowEffects, mEffects;  // of the weapon, and of its next version
};
