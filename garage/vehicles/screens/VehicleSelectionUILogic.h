#pragma once

#include "garage/vehicles/AVehicleHelper.h"
#include "garage/vehicles/screens/UserVehicleItemButton.h"
#include "ui/lists/CellList.h"

// The list from which the player picks a vehicle, as a panel of other screens: AddSubUI<VehicleSelectionUILogic>("…").
// In the lobby, which sets no OnSelect, the picked one comes into the hall and is what they fight with.
class VehicleSelectionUILogic : public Screen {
public:
  TFunctionCallback<VehicleDatas::Vehicle> OnSelect;

  // It lists the kind that they have chosen (NewDVehicleTypeSelectUILogic), and of that what these bounds leave over.
  void FilterVehicleByVehicleType(std::vector<EVehicleType> types);
  void FilterVehicleByVehicleGradeScore(float min, float max);
  void OnlyReady() { onlyReady_ = true; }  // none that is in a battle, nor a lent one whose time is over
  // Shows all kinds, whatever the filter of other lists: this one has no button for it.
  void OfAllKinds() { allKinds_ = true; }
  void HighlightUserVehicle(const VehicleDatas::Vehicle& vehicle);  // null: none

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void OnUpdate(float DeltaTime) override;
  void ReloadDatas() override;

private:
  void OnSelectUserVehicle(VehicleDatas::Vehicle vehicle);
  void OfferToKeep(const AVehicle& lent);
  void OnVehicle(std::uint32_t) { ReloadDatas(); }

  CellList<UserVehicleItemButton> mVehicleItems;
  std::vector<EVehicleType> mTypeList;
  float minScore_ = 0, maxScore_ = 0;
  VehicleDatas::Vehicle highlighted_;
  double timesAt_ = 0;  // when the remaining times of lent vehicles were last updated
  bool onlyReady_ = false, allKinds_ = false;
  bool placed_ = false;  // the list has been scrolled to the picked one
};
