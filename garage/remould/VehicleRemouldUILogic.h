#pragma once

#include "state/garage/vehicles/VehicleDatas.h"
#include "widgets/growth/CostView.h"
#include "widgets/growth/ReadingTime.h"
#include "widgets/growth/ValueRow.h"

// Converts a vehicle at its highest rank to another one: shows both side by side, the changed values and the price. The
// pay button is disabled for some seconds, so that the player reads them.
//
//   UISubsystem::PushUIPlugin<VehicleRemouldUILogic>(nullptr, vehicle);
//
// It opens over the garage's page, which then shows the new vehicle.
class VehicleRemouldUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  class VRemouldProp;

  void ShowPrice();
  void ShowTools(bool shown);
  void OnRemouldVehicle();
  void OnReceiveAddVe(std::uint32_t id);
  void OnReconnected();

  VehicleDatas::Vehicle curAv_, targetAv_;
  ReadingTime readingTime_;
  bool tools_ = false;
  std::shared_ptr<VRemouldProp> leftProperties_, rightProperties_;
  ValueList propertyItems_;
  std::shared_ptr<CostView> cost_;
};
