#pragma once

#include "garage/equipment/VehicleEquipParam.h"
#include "ui/growth/GrowthPanel.h"

struct StdEquip;

// Raises a weapon of a vehicle, level by level and rank by rank.
class VehicleEquipInfoUILogic : public GrowthPanel {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // VehicleEquipParam
  void HideUI() override;
  void ReloadDatas() override;

private:
  void OnPaid() override;
  void OnOneKeyUpgrade();
  void OnChangeEquip();  // the list of others comes, or goes again
  void OnUpdated();
  void ShowOneKey(const PROTO_VEHICLE::stEquip& equip, bool raisesRank);
  Stage StageOf(const StdEquip& row, std::uint32_t rank, std::uint32_t level) const;

  VehicleEquipParam mShown;
  PROTO_VEHICLE::stEquip mCurEquipData;  // as last shown
};
