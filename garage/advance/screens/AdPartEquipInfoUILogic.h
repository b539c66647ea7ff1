#pragma once

#include "garage/equipment/storage/BreakChoice.h"
#include "rules/garage/AdvanceParts.h"
#include "ui/Screen.h"
#include "widgets/attributes/AttributeItem.h"

// Details of one advance part. Parts in the player's storage can be broken here, for one of two refunds.
class AdPartEquipInfoUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // AdvanceParts::Part; one without an ID doesn't belong to the player
  void HideUI() override;
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnChange();
  void OnViewAttribute();

  AdvanceParts::Part mEquipData;
  AttributeList mAttrList;
  CellList<ActivationAttributeItem> mActAttrlist;
  std::shared_ptr<BreakChoice> mBreak;
};
