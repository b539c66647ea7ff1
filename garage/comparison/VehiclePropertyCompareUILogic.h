#pragma once

#include "garage/comparison/VehicleCompareListUILogic.h"

#include <array>

// Up to three vehicles side by side, with each of their values in one row. The second and the third one are the
// player's choice.
//
//   UISubsystem::PushUIPlugin<VehiclePropertyCompareUILogic>(nullptr, vehicle);
class VehiclePropertyCompareUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // without a parameter: the selected vehicle
  void HideUI() override;
  void ReloadDatas() override;

private:
  class CompareVehicle;
  class VehicleComparePropertyItem;

  void Close();  // closes the list of vehicles if it is open, else the screen
  void addOtherVehicle(std::size_t place);
  void SelectCompareVehicle(VehicleDatas::Vehicle vehicle);
  void OnSelectCurRank() { ShowRank(false); }
  void OnSelectFullRank() { ShowRank(true); }
  void ShowRank(bool full);

  std::array<VehicleDatas::Vehicle, 3> vehicles_;
  std::array<std::shared_ptr<CompareVehicle>, 3> vehicleCells_;
  std::size_t curOperation_ = 1;  // index of the column for which the player is selecting a vehicle
  bool fullLevel_ = false;
  Ref<VehicleCompareListUILogic> compareListUI_;
  CellList<VehicleComparePropertyItem> propertyItems_;
};
