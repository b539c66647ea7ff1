#pragma once

#include "state/garage/vehicles/VehicleDatas.h"
#include "ui/Screen.h"

// One of the player's vehicles in a list.
class UserVehicleItemButton : public Cell<VehicleDatas::Vehicle> {
public:
  explicit UserVehicleItemButton(Ref<engine::Node> object) : Cell<VehicleDatas::Vehicle>(std::move(object), true) {}
  TFunctionCallback<VehicleDatas::Vehicle> onClickItemUI;

  void ReloadDatas(VehicleDatas::Vehicle vehicle) override;
  void UpdateLimitVehicleTime();  // the remaining time of a lent vehicle
  void OnClickItem(Ref<engine::Node>) override { onClickItemUI(mTData); }
  void SetHighlight(bool on) { UpdateActive("HighligtSprite", on); }
};
