#pragma once

#include "lobby/vehicles/UserVehicleItemButton.h"
#include "state/garage/promotion/VehicleRDPromotionDataManager.h"
#include "widgets/tasks/TaskSubUI.h"

// A vehicle's promotion, on the garage's page: its tasks with their rewards and, once all are done, the better vehicle.
class VehiclePromotionUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // AVehicle
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnClickItem(VehicleDatas::Vehicle vehicle);
  void OnClickPromotion();
  void OnPromoted(std::uint32_t vehicle);

  void LookAt(const VehicleDatas::Vehicle& vehicle);

  VehicleDatas::Vehicle curClickVehicleData_, lookedAt_;  // the vehicle with these tasks; the vehicle in the hall
  bool hadNext_ = false;  // when the player asked for the promotion, they already had the better vehicle
  CellList<UserVehicleItemButton> vehicleItemList_;
  TaskSubUI tasks_;
};
