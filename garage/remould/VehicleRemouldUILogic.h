#pragma once

#include "garage/vehicles/VehicleDatas.h"
#include "widgets/growth/CostView.h"
#include "widgets/growth/ValueRow.h"

// At its top rank a vehicle can become another one: both beside each other, what that changes, and what it costs. The
// player has some time to read before they can pay.
//
//   UISubsystem::PushUIPlugin<VehicleRemouldUILogic>(nullptr, vehicle);  // over the garage's page, which shows the new
//   one
class VehicleRemouldUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  class VRemouldProp;

  void OnCount();
  void OnRemouldVehicle();
  void OnReceiveAddVe(std::uint32_t id);

  VehicleDatas::Vehicle mCurAv, TargetAv;
  double StartTime = 0;  // when it was shown
  std::shared_ptr<VRemouldProp> LeftVProp, RighVProp;
  ValueList mPropertyItems;
  std::shared_ptr<CostView> mCost;
};
