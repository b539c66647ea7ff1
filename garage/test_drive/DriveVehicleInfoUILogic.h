#pragma once

#include "garage/vehicles/screens/RDEquipItem.h"
#include "garage/vehicles/screens/VehicleUpgradeProperty.h"

class TitleUILogic;

// Offers a test drive with any existing vehicle, which is shown in the hall. The player's own vehicles have their
// current equipment, all others the default equipment.
//
//   UISubsystem::PushUIPlugin<DriveVehicleInfoUILogic>(nullptr, VehicleDatas::Ins().Of(id));
class DriveVehicleInfoUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnClickDrive();

  VehicleDatas::Vehicle mCurrAvehicle;
  Ref<TitleUILogic> mTitleUIL;
  std::shared_ptr<VehicleUpgradeProperty> mVehiclePropertyUILogic;
  CellList<RDEquipItem> mRDEquipList;
};
