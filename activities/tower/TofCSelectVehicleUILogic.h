#pragma once

#include "lobby/vehicles/VehicleSelectionUILogic.h"

#include <array>
#include <memory>

class NewDVehicleTypeSelectUILogic;
class ScienePageSelectUILogic;

// A slot for a vehicle. The first vehicle is driven, the others are reserves.
class FightSelectVehicle : public Cell<VehicleDatas::Vehicle> {
public:
  explicit FightSelectVehicle(Ref<engine::Node> object) : Cell<VehicleDatas::Vehicle>(std::move(object)) {}
  VoidFunctionCallback OnPOpOperateUI;  // a tap on an unlocked slot

  void LoadUI() override;
  void OpenorClose(bool open);
  void ReloadDatas(VehicleDatas::Vehicle vehicle) override;  // null: the slot is empty
  void SelectCurVehicleKuang(bool on) { UpdateActive("SelectFlag", on); }

private:
  std::shared_ptr<UserVehicleItemButton> vehicleItem_;
  bool open_ = false;
};

// Chooses the vehicles for a floor, and starts the battle.
class TofCSelectVehicleUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;

private:
  void PopSelectVehicleList(std::size_t place);
  void OnClickVehicleItem(VehicleDatas::Vehicle vehicle);
  void OnClickFighting();

  std::array<std::shared_ptr<FightSelectVehicle>, 3> listVehicle_;
  std::size_t curIndex_ = 0;  // index of the slot for which the list is open
  std::size_t vehicleNumber_ = 1;
  Ref<VehicleSelectionUILogic> vehicleSelectionLogic_;
  Ref<NewDVehicleTypeSelectUILogic> vehicleTypeButton_;
  Ref<ScienePageSelectUILogic> pages_;
};
