#pragma once

#include "garage/vehicles/screens/RDEquipItem.h"
#include "garage/vehicles/screens/VehicleUpgradeProperty.h"

class TitleUILogic;

// Offers a test drive with any vehicle that there is, which stands in the hall behind. Their own they drive as it is,
// others as they come from the factory.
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
