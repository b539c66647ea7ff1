#pragma once

#include "garage/equipment/EquipCard.h"
#include "ui/lists/CellList.h"

// The places for equipment that the next rank opens, with what comes in them: from the preview on until the rank has
// been celebrated.
class VehicleUpgradeEffectLogic : public Screen {
public:
  void LoadResource() override { need("IconGrid", mIconGrid); }
  void ShowUI(const Param& vehicle) override;  // hidden when it opens none

private:
  CellList<EquipCard> mIconGrid;
};
