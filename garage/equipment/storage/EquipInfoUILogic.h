#pragma once

#include "garage/equipment/screens/EquipPanel.h"
#include "ui/items/PublicItemUI.h"

// A weapon from the storage. What the garage does with mounted ones can be done here as well, and it can be broken.
class EquipInfoUILogic : public EquipPanel {
public:
  void LoadResource() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void ResetDecomposeItem(int plan);
  void OnClickDecomposeButton();

  int SelectType = 1;  // the plan: 1 materials, 2 parts
  CellList<PublicItemUI> mEquipDecomposeItemList;
};
