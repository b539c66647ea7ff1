#pragma once

#include "garage/equipment/screens/EquipPanel.h"
#include "garage/equipment/storage/BreakChoice.h"

// A weapon from the storage. What the garage does with mounted ones can be done here as well, and it can be broken.
class EquipInfoUILogic : public EquipPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  std::shared_ptr<BreakChoice> mBreak;
};
