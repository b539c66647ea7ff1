#pragma once

#include "garage/equipment/screens/EquipStages.h"
#include "state/garage/equipment/VehicleEquipParam.h"
#include "widgets/attributes/EquipEffects.h"
#include "widgets/growth/ReadingTime.h"

// Converts a fully upgraded weapon to its next version. This can't be undone, so the button is disabled for some
// seconds.
class EquipRemouldUILogic : public EquipStages {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // VehicleEquipParam
  void ReloadDatas() override;

private:
  void OnPaid() override;
  void ServerMessageComing();

  VehicleEquipParam mShown;
  std::uint32_t mKind = 0;  // the weapon's kind when the screen opened
  ReadingTime mReadingTime;
  std::shared_ptr<EquipEffects> mEffects;  // of the next version
};
