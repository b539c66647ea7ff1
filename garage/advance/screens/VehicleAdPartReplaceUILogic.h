#pragma once

#include "state/garage/advance/AdvancePartParam.h"
#include "ui/Screen.h"
#include "widgets/attributes/AttributeItem.h"

// An advance part that could be mounted.
class AdPartEquipItem : public LooseCell<> {
public:
  using LooseCell<>::LooseCell;
  TFunctionCallback<const AdvanceParts::Part&> onReplace, onView;

  void LoadUI() override;
  void Init(const AdvanceParts::Part& part);

private:
  AdvanceParts::Part mAdPD;
  CellList<AttributeItem> mAttrList;
  CellList<ActivationAttributeItem> mActAttrlist;
};

// Parts in the storage that fit the selected slot, beside the panel of the mounted one.
class VehicleAdPartReplaceUILogic : public Screen {
public:
  void LoadResource() override;
  void ShowUI(const Param& param) override;  // AdvancePartParam
  void ReloadDatas() override;
  bool IsHidePreUI() const override { return false; }

private:
  void OnUpdated();
  void OnReplace(const AdvanceParts::Part& part);

  AdvancePartParam mShown;
  CellList<AdPartEquipItem> mReplaceEquipItemList;
};
