#pragma once

#include "garage/equipment/storage/EquipItem.h"
#include "ui/lists/CellList.h"
#include "widgets/items/PublicItemUI.h"

struct EquipBreakParam {
  std::vector<StoredEquip> picked;
  VoidFunctionCallback OnBroken;  // the player has confirmed
};

// Breaks down all equipment that the player has selected in the storage.
class EquipBatchDecomposeUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // EquipBreakParam
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void ResetDecomposeItem(int plan);
  void OnClickDecompose();
  void Send();

  EquipBreakParam equipDataList_;
  int selectType_ = 1;  // the plan: 1 materials, 2 parts
  CellList<EquipItem> equipList_;
  CellList<PublicItemUI> equipDecomposeItemList_;
};
