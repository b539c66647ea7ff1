#pragma once

#include "state/garage/vehicles/AVehicle.h"
#include "widgets/growth/GrowthPanel.h"

// The part that the panel is about: its index in AVehicle::BasePartList.
struct VehiclePartParam {
  std::shared_ptr<AVehicle> vehicle;
  std::size_t part = 0;
};

// Raises one of a vehicle's four parts.
class VehicleSubPartUpgradeUILogic : public GrowthPanel {
public:
  void ShowUI(const Param& param) override;  // VehiclePartParam
  void HideUI() override;
  void ReloadDatas() override;

  TFunctionCallback<std::size_t> OnPart;  // it shows this one now: the tapped one, or the next that can be raised

private:
  void OnPaid() override;
  void ReceiveUpdateBasePart();
  Stage StageOf(int rank, const char* text) const;
  VehicleSetup SetupWith(int rank) const;
  std::string Blocked() const;

  VehiclePartParam mShown;
};
