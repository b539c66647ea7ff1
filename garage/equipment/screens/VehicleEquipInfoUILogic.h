#pragma once

#include "garage/vehicles/AVehicle.h"
#include "ui/growth/GrowthPanel.h"

struct EquipStep;
struct StdEquip;

// Which weapon the panel is about: whatever is mounted in this place.
struct VehicleEquipParam {
  std::shared_ptr<AVehicle> vehicle;
  const StdEquipSlot* slot = nullptr;
};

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
  void OnUpdated();
  void ShowOneKey(const PROTO_VEHICLE::stEquip& equip, bool raisesRank);
  Stage StageOf(const StdEquip& row, std::uint32_t rank, std::uint32_t level) const;
  VehicleSetup SetupWith(const PROTO_VEHICLE::stEquip& equip) const;  // with this weapon alone
  bool IsHis() const;

  VehicleEquipParam mShown;
  PROTO_VEHICLE::stEquip mCurEquipData;  // as last shown
};
