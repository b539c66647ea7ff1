#pragma once

#include "lobby/vehicles/UserVehicleItemButton.h"
#include "state/garage/vehicles/AVehicleHelper.h"
#include "ui/lists/CellList.h"

// The list from which the player selects a vehicle, as a panel of other screens:
// AddSubUI<VehicleSelectionUILogic>("…"). In the lobby, which sets no OnSelect, the selected vehicle is shown in the
// hall and used in battles.
class VehicleSelectionUILogic : public Screen {
public:
  TFunctionCallback<VehicleDatas::Vehicle> OnSelect;

  // Restricts the list further, in addition to the player's type filter (NewDVehicleTypeSelectUILogic).
  void FilterVehicleByVehicleType(std::vector<EVehicleType> types);
  void FilterVehicleByVehicleGradeScore(float min, float max);
  void OnlyReady() { onlyReady_ = true; }         // hides vehicles that are in a battle or have expired
  void OfAllKinds(bool all) { allKinds_ = all; }  // ignores the type filter
  void HighlightUserVehicle(const VehicleDatas::Vehicle& vehicle);  // null: none

  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void OnUpdate(float DeltaTime) override;
  void ReloadDatas() override;

private:
  void OnSelectUserVehicle(VehicleDatas::Vehicle vehicle);
  void OfferToKeep(const AVehicle& lent);
  void OnVehicle(std::uint32_t) { ReloadDatas(); }
  void OnKind();

  CellList<UserVehicleItemButton> vehicleItems_;
  std::vector<EVehicleType> typeList_;
  float minScore_ = 0, maxScore_ = 0;
  VehicleDatas::Vehicle highlighted_, seen_;  // seen_: the selected one, when the list was last filled
  double timesAt_ = 0;                        // when the remaining times of lent vehicles were last updated
  bool onlyReady_ = false, allKinds_ = false;
  bool placed_ = false;  // the list was scrolled to the selected vehicle, among those of this kind
};
