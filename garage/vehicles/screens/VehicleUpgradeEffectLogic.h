#pragma once

#include "garage/equipment/EquipCard.h"
#include "ui/lists/CellList.h"

// The slots that the next rank unlocks, with their first equipment. It is visible from the preview until the end of the
// celebration.
class VehicleUpgradeEffectLogic : public Screen {
public:
  void LoadResource() override { need("IconGrid", mIconGrid); }
  void ShowUI(const Param& vehicle) override;  // stays hidden if the next rank unlocks no slot

private:
  CellList<EquipCard> mIconGrid;
};
