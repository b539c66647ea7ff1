#pragma once

#include "battle/rules/AdvanceParts.h"
#include "garage/attributes/AttributeItem.h"
#include "ui/Screen.h"
#include "ui/items/PublicItemUI.h"

// All about one advance part. What lies in the player's storage he can break here, for one of two returns.
class AdPartEquipInfoUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // AdvanceParts::Part; one without an id isn't his
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void ResetDecomposeItem(int type);
  void OnClickDecomposeButton();
  void OnViewAttribute();

  AdvanceParts::Part mEquipData;
  int SelectType = 1;  // the plan: 1 materials, 2 parts
  AttributeList mAttrList;
  CellList<ActivationAttributeItem> mActAttrlist;
  CellList<PublicItemUI> mEquipDecomposeItemList;
};
